import { browserViewService } from "../../../../foundation/browserViewService";
import { ERROR_MESSAGES } from "../../../../foundation/errorMessages";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { t } from "../../../../i18n/i18n";
import { createAuthGuard } from "../../../../services/auth/authChanges";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { checkDebugAccess } from "../../screens/debug/checkDebugAccess";
import { navigateTo } from "../navigation/navigateTo";
import { checkPermissionAndOnboarding } from "../routing/checkPermissionAndOnboarding";
import { routeQueue } from "../routing/routeQueue";
import { hasCredentials, isSignInLink, signInAttempt } from "../signIn/signInAttempt";
import { getLinkRoutes } from "./getLinkRoutes";
import { DEEP_LINK_SCHEME, type ParsedDeepLink, parseDeepLink } from "./parseDeepLink";
import { recordForKeyboard } from "./recordForKeyboard";

/** Opens the page that a link leads to. Ignores links that aren't for this app. */
export async function handleDeepLinkChange({ url }: { url: string }): Promise<void> {
  if (!url.startsWith(DEEP_LINK_SCHEME)) return;
  if (GlobalActionSheet.getState()?.isOpen) GlobalActionSheet.close();
  routeQueue.markLinkReceived();
  const link = parseDeepLink(url);
  const isSameAuth = createAuthGuard();
  await routeQueue.run(async () => {
    // A sign-in link is stale if the user has signed in or out while it was queued. Otherwise, it
    // could use the sign-in request of the next user.
    if (isSameAuth() || !isSignInLink(link.params)) await openDeepLink(link);
  });
}

async function openDeepLink(link: ParsedDeepLink): Promise<void> {
  const [initCheck, canSignIn, isStaff] = await Promise.all([
    checkPermissionAndOnboarding(),
    hasCredentials(link.params) && signInAttempt.isOpen(),
    link.mainPath === "Debug" && checkDebugAccess(),
  ]);
  if (IS_IOS && (await recordForKeyboard(link, initCheck))) return browserViewService.dismiss();
  if (!initCheck.isLogin && !canSignIn && isSignInLink(link.params)) showSignInError();
  const routes = getLinkRoutes(link, initCheck, { canSignIn, isStaff });
  // An open web page would cover the new page, so it is closed. For a signed-out user it stays
  // open, because they may be signing in there.
  if (initCheck.isLogin && routes.length > 0) browserViewService.dismiss();
  for (const route of routes) navigateTo(route);
}

/**
 * Closes the website and shows an error. Otherwise, the user would wait there for a sign-in that
 * never happens.
 */
function showSignInError(): void {
  browserViewService.dismiss();
  GlobalToast.error(t(ERROR_MESSAGES.SOMETHING_WENT_WRONG));
}
