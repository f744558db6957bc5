import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import type { VoiceHistoryStatus } from "../../history/VoiceHistoryModel";

interface Ending {
  /** What the screens show. */
  shows: VoiceRecorderStatusEnum;
  /** The recording keeps its name: its text may be asked for again, or may still come. */
  isNamed?: boolean;
  /** The screens are at rest again after a while, not only when the user does something. */
  rests?: boolean;
  /** What its row in the history says; null stands for silence. */
  row?: VoiceHistoryStatus | null;
}

const { IDLE, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

/**
 * Every way in which a dictation ends. Whichever it is, clocks, socket and recorder
 * come to rest with it; a slip of the finger leaves neither row nor sound.
 */
export const ENDINGS = {
  /** Nothing can be recorded here and now. */
  refused: { shows: ERROR, rests: true },
  /** Nobody wants the start any more, or it was a slip of the finger. */
  dropped: { shows: IDLE },
  cancelled: { shows: IDLE, row: "dismissed" },
  /** The recorder has brought nothing that could be sent. */
  broken: { shows: ERROR, rests: true },
  silent: { shows: ERROR, isNamed: true, rests: true, row: null },
  /** There is a recording and no text: the user may send it again. */
  failed: { shows: ERROR, isNamed: true, row: "error" },
  /** As it is, it would fail again. */
  rejected: { shows: ERROR, isNamed: true, rests: true, row: "error" },
  written: { shows: SUCCESS, isNamed: true, rests: true, row: "transcript" },
} as const satisfies Record<string, Ending>;

export type EndingName = keyof typeof ENDINGS;

export const endingOf = (name: EndingName): Ending => ENDINGS[name];
