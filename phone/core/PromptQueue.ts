export interface Prompt {
  title: string;
  text?: string;
  choices: string[];
  /** Asks for one to five of them first. */
  hasStarRating?: boolean;
  /** Android shows it as an activity of its own, which pauses the app below it. */
  isActivity?: boolean;
}

/** The system's questions, one at a time. */
export class PromptQueue {
  readonly #queue: { prompt: Prompt; resolve(choice: string | null): void }[] = [];

  constructor(private readonly onChange: () => void) {}

  /** The one to be seen. */
  get current(): Prompt | null {
    return this.#queue[0]?.prompt ?? null;
  }

  /** Gives the choice, or null when the person leaves the question. */
  show(prompt: Prompt): Promise<string | null> {
    return new Promise((resolve) => {
      this.#queue.push({ prompt, resolve });
      this.onChange();
    });
  }

  choose(choice: string | null): void {
    this.#queue.shift()?.resolve(choice);
    this.onChange();
  }
}
