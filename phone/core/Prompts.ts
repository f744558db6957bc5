export interface Prompt {
  title: string;
  text?: string;
  choices: string[];
  /** Asks for one to five of them first. */
  stars?: boolean;
  /** Android shows it as an activity of its own, which pauses the app below it. */
  isActivity?: boolean;
}

/** The system's questions, one at a time. */
export class Prompts {
  readonly #waiting: { prompt: Prompt; answer(choice: string | null): void }[] = [];

  constructor(private readonly changed: () => void) {}

  /** The one to be seen. */
  get open(): Prompt | null {
    return this.#waiting[0]?.prompt ?? null;
  }

  /** Gives the choice, or null when the person leaves the question. */
  ask(prompt: Prompt): Promise<string | null> {
    return new Promise((answer) => {
      this.#waiting.push({ prompt, answer });
      this.changed();
    });
  }

  answer(choice: string | null): void {
    this.#waiting.shift()?.answer(choice);
    this.changed();
  }
}
