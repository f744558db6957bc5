import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";

export interface HistoryItemStatus {
  isDismissed: boolean;
  isError: boolean;
  isEmpty: boolean;
  /** Translation key of the message that is displayed instead of the text. */
  message?: string;
}

export type HistoryItemFields = Pick<VoiceHistoryModel, "status" | "refined_text">;

/**
 * Returns whether a dictation was dismissed, has failed or has no text. While its recording is
 * being uploaded again (`isRetrying`), all three flags are false.
 */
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
