import type {
  InAppBrowserModuleSpec,
  InAppBrowserOptions,
} from "../../../src/foundation/native/InAppBrowserModule";
import type { Phone } from "../Phone";

export class InAppBrowserModule implements InAppBrowserModuleSpec {
  constructor(private readonly phone: Phone) {}

  async open(options: InAppBrowserOptions) {
    if (!/^https?:/.test(options.url))
      throw new Error("The in-app browser opens only http and https addresses.");
    const url = await this.phone.resolveWebUrl(options.url);
    this.phone.main.openWebPage({ ...options, url });
  }

  async close() {
    this.phone.main.closeWebPage();
  }
}
