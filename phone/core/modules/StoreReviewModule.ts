import type { StoreReviewModuleSpec } from "../../../src/foundation/native/StoreReviewModule";
import type { Phone } from "../Phone";

export class StoreReviewModule implements StoreReviewModuleSpec {
  constructor(private readonly phone: Phone) {}

  async isAvailable() {
    return true;
  }

  async request() {
    const choices = ["Not now", "Submit"];
    const title = "How do you like Talvoran?";
    const choice = await this.phone.prompts.show({
      title,
      choices,
      hasStarRating: true,
      isActivity: true,
    });
    return choice === "Submit";
  }
}
