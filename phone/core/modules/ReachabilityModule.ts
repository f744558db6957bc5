import type { ReachabilityModuleSpec } from "../../../src/foundation/native/ReachabilityModule";
import type { Emit } from "../../contract";
import type { Settings } from "../Settings";

export class ReachabilityModule implements ReachabilityModuleSpec {
  readonly disconnect: () => void;

  constructor(
    private readonly settings: Settings,
    emit: Emit,
  ) {
    this.disconnect = settings.subscribe((now, before) => {
      if (now.online !== before.online) {
        emit("reachabilityDidChange", { isConnected: now.online });
      }
    });
  }

  async getState() {
    return { isConnected: this.settings.now.online };
  }
}
