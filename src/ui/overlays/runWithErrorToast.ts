import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { t } from "../../i18n/i18n";
import { GlobalToast } from "./GlobalToast";

const ERROR_TOAST_ID = "asked-and-failed";

/**
 * Handles the promise of an action that the user started in the main app, without awaiting it.
 * Shows an error toast if the action fails, for example because the storage is full. Otherwise, the
 * user would assume that it succeeded.
 */
export function runWithErrorToast(promise: Promise<unknown>): void {
  fireAndForget(promise);
  promise.catch(() => {
    if (GlobalToast.isActive(ERROR_TOAST_ID)) return;
    GlobalToast.error(t(ERROR_MESSAGES.SOMETHING_WENT_WRONG), { id: ERROR_TOAST_ID });
  });
}
