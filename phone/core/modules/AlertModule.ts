import type { Phone } from "../Phone";
import type { Prompt } from "../PromptQueue";

/** Dialogs of the system that an app fills with its own words. */
export class AlertModule {
  constructor(private readonly phone: Phone) {}

  show(dialog: Prompt): Promise<string | null> {
    return this.phone.prompts.show(dialog);
  }
}
