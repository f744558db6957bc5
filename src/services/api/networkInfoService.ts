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
    onNativeEvent("reachabilityDidChange", (reachability) =>
      this.#handleReachability(reachability),
    );
    ReachabilityModule.getState().then(
      (reachability) => this.#handleReachability(reachability),
      (error) => reportFailure("[NetworkInfoService] The phone does not tell its network:", error),
    );
  }

  #handleReachability({ isConnected }: Reachability): void {
    this.isNetworkConnected = isConnected !== false;
    this.emit(this.isNetworkConnected ? "onNetworkConnected" : "onNetworkDisconnected");
  }
}

export const networkInfoService = new NetworkInfoService();
