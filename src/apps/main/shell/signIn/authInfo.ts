import { useEffect } from "react";
import { AppState } from "react-native";
import { cacheable } from "../../../../foundation/cacheable";
import { reportFailure } from "../../../../foundation/errorReporting";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { talvoranResponseLogoutMiddleware } from "../../../../services/api/middlewares/talvoranResponseLogoutMiddleware";
import { networkInfoService } from "../../../../services/api/networkInfoService";
import { requestService } from "../../../../services/api/requestService";
import {
  checkPendingAccountDeletions,
  scheduleDataDeletionIfAccountDeleted,
} from "./accountDeletion";
import { openSignInPage } from "./openSignInPage";
import { finishScheduledDeletion } from "./scheduledDeletions";
import { signIn } from "./signIn";
import { signOut } from "./signOut";

export const authInfoActions = {
  loginWithGoogle: () => openSignInPage("google"),
  loginWithEmail: () => openSignInPage("email"),
  loginWithApple: () => openSignInPage("apple"),
  loginWithAuthInfo: signIn,
  logout: signOut,
};

/**
 * Simultaneous calls share one sign-out, because the server often rejects several requests at once.
 */
const signOutAfterAuthRejection = cacheable(async () => {
  await withRetries(scheduleDataDeletionIfAccountDeleted).catch((error) =>
    reportFailure("[AUTH] Failed to check for a pending account deletion:", error),
  );
  await signOut();
});

/**
 * Signs the user out when the server rejects their credentials. Also completes pending account
 * deletions.
 */
export function useInitAuthInfo(): void {
  useEffect(() => {
    const middleware = talvoranResponseLogoutMiddleware(() =>
      fireAndForget(signOutAfterAuthRejection()),
    );
    requestService.response.use(middleware);
    fireAndForget(finishScheduledDeletion().then(checkPendingAccountDeletions));
    const recheckPendingAccountDeletions = () => fireAndForget(checkPendingAccountDeletions());
    const subscriptions = [
      AppState.addEventListener(
        "change",
        (state) => state === "active" && recheckPendingAccountDeletions(),
      ),
      networkInfoService.addListener("onNetworkConnected", recheckPendingAccountDeletions),
    ];
    return () => {
      requestService.response.eject(middleware);
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);
}
