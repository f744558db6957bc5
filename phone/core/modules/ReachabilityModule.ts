import type { ReachabilityModuleSpec } from "../../../src/foundation/native/ReachabilityModule";
import type { Emit } from "../../contract";
import type { SettingsStore } from "../SettingsStore";

export class ReachabilityModule implements ReachabilityModuleSpec {
  readonly disconnect: () => void;

  constructor(
    private readonly settings: SettingsStore,
    emit: Emit,
  ) {
    this.disconnect = settings.subscribe((current, previous) => {
      if (current.online !== previous.online) {
        emit("reachabilityDidChange", { isConnected: current.online });
      }
    });
  }

  async getState() {
    return { isConnected: this.settings.current.online };
  }
}
