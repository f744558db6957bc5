/** What a recogniser's process is told, and what it answers to "end". */
export type RecogniserMessage =
  | { type: "begin"; voice: Int16Array; grammar?: Grammar }
  | { type: "feed"; samples: Int16Array }
  | { type: "end" };

/**
 * Sentences by the name of their rule; the rule "all" is what can be heard. A
 * sentence may name other rules and use the marks of JSGF, each between blanks.
 */
export type Grammar = Record<string, string[]>;

export interface RecognisedWord {
  text: string;
  /** Seconds of silence before it. */
  pause: number;
}

export interface RecognitionResult {
  words: RecognisedWord[];
  /** Seconds of silence after the last word. */
  pause: number;
  /** Nearer to 0 is better. */
  score: number;
}

/** How the process ends on a computer without the recogniser's packages. */
export const NOT_INSTALLED_EXIT_CODE = 3;
