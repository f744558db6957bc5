import type { Phone } from "../Phone";
import type { Prompt } from "../PromptQueue";

/** Displays the apps' alerts as system dialogs. */
export class AlertModule {
  constructor(private readonly phone: Phone) {}

  show(dialog: Prompt): Promise<string | null> {
    return this.phone.prompts.show(dialog);
  }
}
