import type { AppLaunchModuleSpec } from "../../../src/foundation/native/AppLaunchModule";
import type { Phone } from "../Phone";

export class AppLaunchModule implements AppLaunchModuleSpec {
  constructor(private readonly phone: Phone) {}

  async getLaunchInfo() {
    const info = this.phone.main.launchInfo;
    return { code: 0, message: "", data: info ? { info } : {} };
  }
}
