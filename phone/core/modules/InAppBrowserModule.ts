import type {
  InAppBrowserModuleSpec,
  InAppBrowserOptions,
} from "../../../src/foundation/native/InAppBrowserModule";
import type { Phone } from "../Phone";

export class InAppBrowserModule implements InAppBrowserModuleSpec {
  constructor(private readonly phone: Phone) {}

  async open({ url }: InAppBrowserOptions) {
    if (!/^https?:/.test(url)) throw new Error("The browser opens only web pages.");
    this.phone.openWebPage(url);
  }

  async close() {}
}
