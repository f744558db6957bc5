import { reportFailure } from "../../../../../foundation/errorReporting";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { withRetries } from "../../../../../foundation/tasks/withRetries";
import { t } from "../../../../../i18n/i18n";
import { deleteAccount } from "../../../../../services/account/requests/deleteAccount";
import { readUserInfo } from "../../../../../services/auth/userInfo";
import { GlobalToast } from "../../../../../ui/overlays/GlobalToast";
import { runWithErrorToast } from "../../../../../ui/overlays/runWithErrorToast";
import {
  checkPendingAccountDeletions,
  deleteAccountData,
  requestAccountDeletion,
} from "../accountDeletion";
import { authInfoActions } from "../authInfo";

/**
 * Deletes the account and its local data, and signs the user out. Returns false if the server
 * doesn't confirm the deletion.
 */
export async function deactivateAccount(reason: string): Promise<boolean> {
  const { userId, response } = await requestAccountDeletion(() => deleteAccount(reason.trim()));
  const { success, message } = response;
  // False if the user signed out and another user signed in while the request was in flight.
  const isNoOtherUserSignedIn = async () =>
    [userId, undefined].includes((await withRetries(readUserInfo))?.auth?.user_id);
  if (!success) {
    fireAndForget(checkPendingAccountDeletions());
    if (!(await isNoOtherUserSignedIn())) return false;
    showErrorToast(
      message ||
        t("logout__deactivate__error__submission_failed", {
          defaultValue: "Your account could not be deactivated. Please try again.",
        }),
    );
    return false;
  }
  if (await isNoOtherUserSignedIn()) GlobalToast.success(t("logout__deactivate__success"));
  try {
    if (userId) await deleteAccountData(userId);
  } catch (error) {
    // The app retries the deletion at its next start.
    reportFailure("Failed to delete the account's local data:", error);
  }
  if (await isNoOtherUserSignedIn()) runWithErrorToast(authInfoActions.logout());
  return true;
}

function showErrorToast(text: string): void {
  const id = `deactivate-account-error-${text}`;
  if (!GlobalToast.isActive(id)) GlobalToast.error(text, { id });
}
