/** What a recogniser's process is told, and what it answers to "end". */
export type ToRecogniser =
  | { type: "begin"; voice: Int16Array; grammar?: Grammar }
  | { type: "feed"; samples: Int16Array }
  | { type: "end" };

/**
 * Sentences by the name of their rule; the rule "all" is what can be heard. A
 * sentence may name other rules and use the marks of JSGF, each between blanks.
 */
export type Grammar = Record<string, string[]>;

export interface HeardWord {
  text: string;
  /** Seconds of silence before it. */
  pause: number;
}

export interface Heard {
  words: HeardWord[];
  /** Seconds of silence after the last word. */
  pause: number;
  /** Nearer to 0 is better. */
  score: number;
}

/** How the process ends on a computer without the recogniser's packages. */
export const NOT_INSTALLED = 3;
