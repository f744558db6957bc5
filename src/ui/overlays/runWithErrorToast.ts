import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { t } from "../../i18n/i18n";
import { GlobalToast } from "./GlobalToast";

const ERROR_TOAST_ID = "asked-and-failed";

/**
 * Shows an error toast if an action of the user fails, for example because the storage is full.
 * Otherwise, the user would assume that the action succeeded. Doesn't wait for the promise.
 */
export function runWithErrorToast(promise: Promise<unknown>): void {
  fireAndForget(promise);
  promise.catch(() => {
    if (GlobalToast.isActive(ERROR_TOAST_ID)) return;
    GlobalToast.error(t(ERROR_MESSAGES.SOMETHING_WENT_WRONG), { id: ERROR_TOAST_ID });
  });
}
