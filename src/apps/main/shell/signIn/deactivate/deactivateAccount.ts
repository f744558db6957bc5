import { reportFailure } from "../../../../../foundation/errorReporting";
import { insist } from "../../../../../foundation/tasks/insist";
import { runBeside } from "../../../../../foundation/tasks/runBeside";
import { t } from "../../../../../i18n/i18n";
import { deleteAccount } from "../../../../../services/account/requests/deleteAccount";
import { readUserInfo } from "../../../../../services/person/userInfo";
import { GlobalToast } from "../../../../../ui/overlays/GlobalToast";
import { runAsked } from "../../../../../ui/overlays/runAsked";
import { authInfoActions } from "../authInfo";
import { removeClosed, settleClosing, whileClosing } from "../closing";

/** Closes the account, clears the phone of it and signs out. False when the server refuses. */
export async function deactivateAccount(reason: string): Promise<boolean> {
  const { userId, answer } = await whileClosing(() => deleteAccount(reason.trim()));
  const { success, message } = answer;
  // They may have signed out before the answer, and the next one be in.
  const isNobodyElseIn = async () =>
    [userId, undefined].includes((await insist(readUserInfo))?.auth?.user_id);
  if (!success) {
    runBeside(settleClosing());
    if (!(await isNobodyElseIn())) return false;
    showError(
      message ||
        t("logout__deactivate__error__submission_failed", {
          defaultValue: "Your account could not be deactivated. Please try again.",
        }),
    );
    return false;
  }
  if (await isNobodyElseIn()) GlobalToast.success(t("logout__deactivate__success"));
  try {
    if (userId) await removeClosed(userId);
  } catch (error) {
    // The next start of the app tries again.
    reportFailure("The account's data is still on this phone:", error);
  }
  if (await isNobodyElseIn()) runAsked(authInfoActions.logout());
  return true;
}

function showError(text: string): void {
  const id = `deactivate-account-error-${text}`;
  if (!GlobalToast.isActive(id)) GlobalToast.error(text, { id });
}
