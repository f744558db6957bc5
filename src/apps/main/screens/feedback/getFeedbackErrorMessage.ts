import { t } from "../../../../i18n/i18n";

/** Returns the message to display if sending feedback throws an error. */
export function getFeedbackErrorMessage(error: unknown): string {
  if (!(error instanceof Error)) return t("feedback__error__network");
  const { message } = error;
  if (message.includes("timeout")) return t("feedback__error__timeout");
  if (message.includes("Network request failed")) return t("feedback__error__network_failed");
  return t("feedback__error__request_exception", { MESSAGE: message });
}
