import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { t } from "../../i18n/i18n";
import { GlobalToast } from "./GlobalToast";

const ERROR_TOAST_ID = "asked-and-failed";

/**
 * For what somebody has asked for in the main app and nobody waits for. They are
 * told when it fails, as on a full disk: else they would take it for done.
 */
export function runWithErrorToast(promise: Promise<unknown>): void {
  fireAndForget(promise);
  promise.catch(() => {
    if (GlobalToast.isActive(ERROR_TOAST_ID)) return;
    GlobalToast.error(t(ERROR_MESSAGES.SOMETHING_WENT_WRONG), { id: ERROR_TOAST_ID });
  });
}
