import type { KeyboardInputContext } from "../../../../foundation/native/stored/KeyboardInputContext";
import { canContainSentences } from "../../../../services/voice/keyboardInputContext";

/** An end, what may close behind it, and what may open before the next word. */
const SENTENCE_START_PATTERN = /(?:^|[.!?…。！？؟।\n])["'”’»)\]」』）]*\s*["'“„‘«([¿¡]*$/;

/** Whether the next letter is a sentence's first. */
export const isAtSentenceStart = (context: KeyboardInputContext): boolean =>
  canContainSentences(context) && SENTENCE_START_PATTERN.test(context.textBeforeCursor ?? "");
