import { EventEmitter } from "../../foundation/EventEmitter";
import { reportFailure } from "../../foundation/errorReporting";
import { onNativeEvent } from "../../foundation/native/events";
import { type Reachability, ReachabilityModule } from "../../foundation/native/ReachabilityModule";

interface NetworkEvents {
  onNetworkConnected: [];
  onNetworkDisconnected: [];
}

/** Tracks whether the device has a network, so that callers can read it synchronously. */
export class NetworkInfoService extends EventEmitter<NetworkEvents> {
  /** True until the state is known, so that nothing is blocked in the meantime. */
  isNetworkConnected = true;

  constructor() {
    super();
    let hasReceivedEvent = false;
    onNativeEvent("reachabilityDidChange", (reachability) => {
      hasReceivedEvent = true;
      this.#handleReachability(reachability);
    });
    ReachabilityModule.getState().then(
      // The initial state may arrive after an event, which is newer.
      (reachability) => hasReceivedEvent || this.#handleReachability(reachability),
      (error) => reportFailure("[NetworkInfoService] The network state can't be read:", error),
    );
  }

  #handleReachability({ isConnected }: Reachability): void {
    this.isNetworkConnected = isConnected !== false;
    this.emit(this.isNetworkConnected ? "onNetworkConnected" : "onNetworkDisconnected");
  }
}

export const networkInfoService = new NetworkInfoService();
