import type { StoreReviewModuleSpec } from "../../../src/foundation/native/StoreReviewModule";
import type { Phone } from "../Phone";

export class StoreReviewModule implements StoreReviewModuleSpec {
  constructor(private readonly phone: Phone) {}

  async isAvailable() {
    return true;
  }

  async request() {
    const choices = ["Not now", "Submit"];
    const prompt = { title: "How do you like Talvoran?", choices, stars: true };
    return (await this.phone.prompts.ask(prompt)) === "Submit";
  }
}
