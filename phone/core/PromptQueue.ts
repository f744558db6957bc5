export interface Prompt {
  title: string;
  text?: string;
  choices: string[];
  /** Whether the user has to select one to five stars before submitting. */
  hasStarRating?: boolean;
  /** Whether Android shows the prompt as a separate activity, which pauses the app below it. */
  isActivity?: boolean;
}

/** System dialogs and permission requests. Only one is displayed at a time. */
export class PromptQueue {
  readonly #queue: { prompt: Prompt; resolve(choice: string | null): void }[] = [];

  constructor(private readonly onChange: () => void) {}

  /** The prompt that is currently displayed. Null if there is none. */
  get current(): Prompt | null {
    return this.#queue[0]?.prompt ?? null;
  }

  /**
   * Displays a prompt. Resolves with the label of the chosen button, or with null if the user
   * dismisses the prompt.
   */
  show(prompt: Prompt): Promise<string | null> {
    return new Promise((resolve) => {
      this.#queue.push({ prompt, resolve });
      this.onChange();
    });
  }

  resolveCurrentPrompt(choice: string | null): void {
    this.#queue.shift()?.resolve(choice);
    this.onChange();
  }
}
