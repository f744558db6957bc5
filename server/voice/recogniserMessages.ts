/**
 * Messages from the server to a recogniser process. The process responds to "end" with a
 * `RecognitionResult`.
 */
export type RecogniserMessage =
  | { type: "begin"; voice: Int16Array; grammar?: Grammar }
  | { type: "feed"; samples: Int16Array }
  | { type: "end" };

/**
 * A grammar for speech recognition: the sentences of each rule, by rule name. Recognition starts
 * with the rule "all". Sentences can refer to other rules and use JSGF operators, with spaces
 * around each operator.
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
  /**
   * Log-likelihood that the audio matches the words: negative, and closer to 0 is better. 0 if no
   * words were recognised.
   */
  score: number;
}

/** Exit code of a recogniser process if speech recognition is not installed. */
export const NOT_INSTALLED_EXIT_CODE = 3;
