/** Messages to a recogniser process. It responds to "end" with a `RecognitionResult`. */
export type RecogniserMessage =
  | { type: "begin"; voice: Int16Array; grammar?: Grammar }
  | { type: "feed"; samples: Int16Array }
  | { type: "end" };

/**
 * The sentences of a grammar, by the name of their rule. The rule "all" contains everything that
 * can be recognised. Sentences can refer to other rules and use the operators of JSGF, with spaces
 * around each of them.
 */
export type Grammar = Record<string, string[]>;

export interface RecognisedWord {
  text: string;
  /** Seconds of silence before the word. */
  pause: number;
}

export interface RecognitionResult {
  words: RecognisedWord[];
  /** Seconds of silence after the last word. */
  pause: number;
  /** A score closer to 0 is better. */
  score: number;
}

/**
 * The exit code of a recogniser process if the packages for speech recognition are not installed.
 */
export const NOT_INSTALLED_EXIT_CODE = 3;
