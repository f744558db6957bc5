import type {
  AttributionOptions,
  InstallAttributionModuleSpec,
} from "../../../src/foundation/native/InstallAttributionModule";
import type { Phone } from "../Phone";

/** Discards attribution events. The calls are visible in the simulator's log. */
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
    if (!this.#isStarted || !token)
      throw new Error("Start the attribution module first, and pass an event token.");
  }

  async setParameter() {}

  async getAttribution() {
    return this.phone.settings.current.attribution;
  }
}
