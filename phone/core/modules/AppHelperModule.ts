import type { AppHelperModuleSpec } from "../../../src/foundation/native/AppHelperModule";
import type { Phone } from "../Phone";

export class AppHelperModule implements AppHelperModuleSpec {
  constructor(private readonly phone: Phone) {}

  async openOverlayActivity(component: string, props: Record<string, unknown> | null) {
    const isOpen = this.phone.main.openOverlay(component, props ?? {});
    return isOpen
      ? { code: 0, message: "" }
      : { code: 1, message: `The app has not registered a component named "${component}".` };
  }

  async closeOverlayActivity() {
    this.phone.main.closeOverlay();
    return { code: 0, message: "" };
  }

  /**
   * Resolves immediately, because results of native modules always arrive in a later task anyway.
   */
  async dispatchMainQueue() {
    return true;
  }
}
