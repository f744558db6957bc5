import { ClipboardModule } from "../../../../foundation/native/ClipboardModule";
import { playImpact } from "../../../../foundation/playImpact";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { t } from "../../../../i18n/i18n";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";

type Act = (row: VoiceHistoryModel) => void;

/** What a row can do. They stay the same ones, or every row would be drawn anew. */
export type HistoryRowActions = Record<"copy" | "retry" | "feedback" | "more", Act>;

const COPIED = "voice-history-copy";

export function copyItem({ refined_text }: VoiceHistoryModel): void {
  playImpact();
  runBeside(copy(refined_text ?? ""));
}

async function copy(text: string): Promise<void> {
  await ClipboardModule?.setText(text);
  if (!GlobalToast.isActive(COPIED))
    GlobalToast.success(t("history__copy__success"), { id: COPIED });
}

export function retryItem({ id }: VoiceHistoryModel): void {
  playImpact();
  runBeside(voiceHistoryActions.retryHistoryItem(id));
}
