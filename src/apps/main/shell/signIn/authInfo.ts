import { useEffect } from "react";
import { AppState } from "react-native";
import { cacheable } from "../../../../foundation/cacheable";
import { reportFailure } from "../../../../foundation/errorReporting";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { talvoranResponseLogoutMiddleware } from "../../../../services/api/middlewares/talvoranResponseLogoutMiddleware";
import { networkInfoService } from "../../../../services/api/networkInfoService";
import { requestService } from "../../../../services/api/requestService";
import { openSignInPage } from "./openSignInPage";
import { finishRemovals, removeIfClosing, settleClosing } from "./removeAccount";
import { signIn } from "./signIn";
import { signOut } from "./signOut";

export const authInfoActions = {
  loginWithGoogle: () => openSignInPage("google"),
  loginWithEmail: () => openSignInPage("email"),
  loginWithApple: () => openSignInPage("apple"),
  loginWithAuthInfo: signIn,
  logout: signOut,
};

/** Refused requests come in numbers. */
const leaveRefused = cacheable(async () => {
  await removeIfClosing().catch((error) => {
    // The next start of the app tries again.
    reportFailure("The account's data is still on this phone:", error);
  });
  await signOut();
});

/** Signs out when the server no longer knows the credential. */
export function useInitAuthInfo(): void {
  useEffect(() => {
    const middleware = talvoranResponseLogoutMiddleware(leaveRefused);
    requestService.response.use(middleware);
    runBeside(finishRemovals().then(settleClosing));
    const askAgain = () => runBeside(settleClosing());
    const subscriptions = [
      AppState.addEventListener("change", (state) => state === "active" && askAgain()),
      networkInfoService.addListener("onNetworkConnected", askAgain),
    ];
    return () => {
      requestService.response.eject(middleware);
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);
}
