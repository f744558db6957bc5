import { playImpact } from "../../../../foundation/playImpact";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { copyText } from "../../../../ui/overlays/copyText";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";

type Act = (row: VoiceHistoryModel) => void;

/** What a row can do. They stay the same ones, or every row would be drawn anew. */
export type HistoryRowActions = Record<"copy" | "retry" | "feedback" | "more", Act>;

const COPIED = "voice-history-copy";

export function copyItem({ words }: VoiceHistoryModel): void {
  playImpact();
  runWithErrorToast(copyText(words, COPIED));
}

export function retryItem({ id }: VoiceHistoryModel): void {
  playImpact();
  runWithErrorToast(voiceHistoryActions.retryHistoryItem(id));
}
