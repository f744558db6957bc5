import { useEffect } from "react";
import { AppState } from "react-native";
import { cacheable } from "../../../../foundation/cacheable";
import { reportFailure } from "../../../../foundation/errorReporting";
import { insist } from "../../../../foundation/tasks/insist";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { talvoranResponseLogoutMiddleware } from "../../../../services/api/middlewares/talvoranResponseLogoutMiddleware";
import { networkInfoService } from "../../../../services/api/networkInfoService";
import { requestService } from "../../../../services/api/requestService";
import { giveUpClosing, settleClosing } from "./closing";
import { openSignInPage } from "./openSignInPage";
import { finishRemovals } from "./removals";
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
  await insist(giveUpClosing).catch((error) =>
    reportFailure("[AUTH] Whether the account was closed is unknown:", error),
  );
  await signOut();
});

/** Signs out when the server no longer knows the credential. */
export function useInitAuthInfo(): void {
  useEffect(() => {
    const middleware = talvoranResponseLogoutMiddleware(() => runBeside(leaveRefused()));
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
