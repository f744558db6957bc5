import type { KeyboardInputContext } from "../../../../foundation/native/stored/KeyboardInputContext";
import { mayHoldSentences } from "../../../../services/voice/keyboardInputContext";

/** An end, what may close behind it, and what may open before the next word. */
const SENTENCE_BEGINS = /(?:^|[.!?…。！？؟।\n])["'”’»)\]」』）]*\s*["'“„‘«([¿¡]*$/;

/** Whether the next letter is a sentence's first. */
export const beginsSentence = (context: KeyboardInputContext): boolean =>
  mayHoldSentences(context) && SENTENCE_BEGINS.test(context.textBeforeCursor ?? "");
