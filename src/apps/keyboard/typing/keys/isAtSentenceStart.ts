import type { KeyboardInputContext } from "../../../../foundation/native/stored/KeyboardInputContext";
import { canContainSentences } from "../../../../services/voice/keyboardInputContext";

/**
 * Matches text after which a new sentence begins: empty text, or the end of a sentence or line,
 * followed by optional closing quotes and brackets, spaces, and opening quotes and brackets.
 */
const SENTENCE_START_PATTERN = /(?:^|[.!?…。！？؟।\n])["'”’»)\]」』）]*\s*["'“„‘«([¿¡]*$/;

/** Whether the next letter is the first one of a sentence. */
export const isAtSentenceStart = (context: KeyboardInputContext): boolean =>
  canContainSentences(context) && SENTENCE_START_PATTERN.test(context.textBeforeCursor ?? "");
