import { EventEmitter } from "../../foundation/EventEmitter";
import { reportFailure } from "../../foundation/errorReporting";
import { onNativeEvent } from "../../foundation/native/events";
import { type Reachability, ReachabilityModule } from "../../foundation/native/ReachabilityModule";

interface NetworkEvents {
  onNetworkConnected: [];
  onNetworkDisconnected: [];
}

/** Knows at any moment, without waiting, whether the phone has a network. */
export class NetworkInfoService extends EventEmitter<NetworkEvents> {
  /** True until the first report, so that nothing is held back for not knowing. */
  isNetworkConnected = true;

  constructor() {
    super();
    let hasReceivedEvent = false;
    onNativeEvent("reachabilityDidChange", (reachability) => {
      hasReceivedEvent = true;
      this.#handleReachability(reachability);
    });
    ReachabilityModule.getState().then(
      // An event is newer than this state, which may arrive late.
      (reachability) => hasReceivedEvent || this.#handleReachability(reachability),
      (error) => reportFailure("[NetworkInfoService] The phone does not tell its network:", error),
    );
  }

  #handleReachability({ isConnected }: Reachability): void {
    this.isNetworkConnected = isConnected !== false;
    this.emit(this.isNetworkConnected ? "onNetworkConnected" : "onNetworkDisconnected");
  }
}

export const networkInfoService = new NetworkInfoService();
