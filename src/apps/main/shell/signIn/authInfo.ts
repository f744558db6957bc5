import { useEffect } from "react";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { talvoranResponseLogoutMiddleware } from "../../../../services/api/middlewares/talvoranResponseLogoutMiddleware";
import { requestService } from "../../../../services/api/requestService";
import { openSignInPage } from "./openSignInPage";
import { finishRemovals } from "./removeAccount";
import { signIn } from "./signIn";
import { signOut } from "./signOut";

export const authInfoActions = {
  loginWithGoogle: () => openSignInPage("google"),
  loginWithEmail: () => openSignInPage("email"),
  loginWithApple: () => openSignInPage("apple"),
  loginWithAuthInfo: signIn,
  logout: signOut,
};

/** Signs out when the server no longer knows the credential. */
export function useInitAuthInfo(): void {
  useEffect(() => {
    const middleware = talvoranResponseLogoutMiddleware(signOut);
    requestService.response.use(middleware);
    runBeside(finishRemovals());
    return () => requestService.response.eject(middleware);
  }, []);
}
