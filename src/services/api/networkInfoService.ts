import { EventEmitter } from "../../foundation/EventEmitter";
import { reportFailure } from "../../foundation/errorReporting";
import { onNativeEvent } from "../../foundation/native/events";
import { type Reachability, ReachabilityModule } from "../../foundation/native/ReachabilityModule";

interface NetworkEvents {
  onNetworkConnected: [];
  onNetworkDisconnected: [];
}

/**
 * Tracks whether the device has a network connection, so that callers can check it synchronously.
 */
export class NetworkInfoService extends EventEmitter<NetworkEvents> {
  /**
   * Assumed to be true until the network state is known, so that no request is blocked in the
   * meantime.
   */
  isNetworkConnected = true;

  constructor() {
    super();
    let hasReceivedEvent = false;
    onNativeEvent("reachabilityDidChange", (reachability) => {
      hasReceivedEvent = true;
      this.#handleReachabilityChange(reachability);
    });
    ReachabilityModule.getState().then(
      // Ignore the initial state if an event has already arrived, because the event is newer.
      (reachability) => hasReceivedEvent || this.#handleReachabilityChange(reachability),
      (error) => reportFailure("[NetworkInfoService] The network state can't be read:", error),
    );
  }

  #handleReachabilityChange({ isConnected }: Reachability): void {
    this.isNetworkConnected = isConnected !== false;
    this.emit(this.isNetworkConnected ? "onNetworkConnected" : "onNetworkDisconnected");
  }
}

export const networkInfoService = new NetworkInfoService();
