import type {
  AttributionOptions,
  InstallAttributionModuleSpec,
} from "../../../src/foundation/native/InstallAttributionModule";
import type { Phone } from "../Phone";

/** Sends nothing anywhere: the phone's log keeps the calls. */
export class InstallAttributionModule implements InstallAttributionModuleSpec {
  #isStarted = false;

  constructor(private readonly phone: Phone) {}

  async start(_options: AttributionOptions) {
    this.#isStarted = true;
  }

  async getAdvertisingId() {
    return "00000000-0000-4000-8000-000000000000";
  }

  async trackEvent(token: string) {
    if (!this.#isStarted || !token) throw new Error("There is nothing to track this event for.");
  }

  async setParameter() {}

  async getAttribution() {
    return this.phone.settings.current.attribution;
  }
}
