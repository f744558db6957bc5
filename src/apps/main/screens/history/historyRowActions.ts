import { playHapticFeedback } from "../../../../foundation/playHapticFeedback";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { copyText } from "../../../../ui/overlays/copyText";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";

type RowAction = (row: VoiceHistoryModel) => void;

/**
 * Callbacks for the actions of a history row. They must be stable across renders. Otherwise, all
 * rows would re-render.
 */
export type HistoryRowActions = Record<
  "copy" | "retry" | "openFeedback" | "showOptions",
  RowAction
>;

const COPY_TOAST_ID = "voice-history-copy";

export function copyHistoryItem({ trimmedText }: VoiceHistoryModel): void {
  playHapticFeedback();
  runWithErrorToast(copyText(trimmedText, COPY_TOAST_ID));
}

export function retryHistoryItem({ id }: VoiceHistoryModel): void {
  playHapticFeedback();
  runWithErrorToast(voiceHistoryActions.retryHistoryItem(id));
}
