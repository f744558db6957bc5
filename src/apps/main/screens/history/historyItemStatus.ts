import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";

export interface HistoryItemStatus {
  isDismissed: boolean;
  isError: boolean;
  isEmpty: boolean;
  /** What the row says. */
  content: string;
}

export type HistoryItemState = Pick<VoiceHistoryModel, "status" | "refined_text">;

/** While a recording is being sent again, its row is none of the three. */
export function historyItemStatus(isRetrying: boolean, row: HistoryItemState): HistoryItemStatus {
  const isDismissed = !isRetrying && row.status === "dismissed";
  const isError = !isRetrying && row.status === "error";
  const isEmpty = !isRetrying && !isDismissed && !isError && !row.refined_text;
  const contentOf = () => {
    if (isError) return "Your transcription was interrupted.";
    if (isEmpty) return "Audio is silent.";
    if (isDismissed) return "The transcription was dismissed.";
    return row.refined_text || "No transcription content.";
  };
  return { isDismissed, isError, isEmpty, content: contentOf() };
}
