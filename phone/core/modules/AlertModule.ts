import type { Phone } from "../Phone";
import type { Prompt } from "../PromptQueue";

/** Shows system dialogs with a text from the app. */
export class AlertModule {
  constructor(private readonly phone: Phone) {}

  show(dialog: Prompt): Promise<string | null> {
    return this.phone.prompts.show(dialog);
  }
}
