import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";

export interface HistoryItemStatus {
  isDismissed: boolean;
  isError: boolean;
  isEmpty: boolean;
  /** Translation key of the message that replaces the text. */
  message?: string;
}

export type HistoryItemFields = Pick<VoiceHistoryModel, "status" | "refined_text">;

/** While the recording is being uploaded again, all three flags are false. */
export function getHistoryItemStatus(
  isRetrying: boolean,
  row: HistoryItemFields,
): HistoryItemStatus {
  const isDismissed = !isRetrying && row.status === "dismissed";
  const isError = !isRetrying && row.status === "error";
  const isEmpty = !isRetrying && !isDismissed && !isError && !row.refined_text;
  const message =
    (isError && "history__item__interrupted") ||
    (isEmpty && "history__item__silent") ||
    (isDismissed && "history__item__dismissed") ||
    undefined;
  return { isDismissed, isError, isEmpty, message };
}
