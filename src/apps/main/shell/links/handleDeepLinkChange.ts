import { browserViewService } from "../../../../foundation/browserViewService";
import { ERROR_MESSAGES } from "../../../../foundation/errorMessages";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { t } from "../../../../i18n/i18n";
import { createSameAuthCheck } from "../../../../services/auth/authChanges";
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

/** Opens the screen that a link points to. Ignores links with another URL scheme. */
export async function handleDeepLinkChange({ url }: { url: string }): Promise<void> {
  if (!url.startsWith(DEEP_LINK_SCHEME)) return;
  if (GlobalActionSheet.getState()?.isOpen) GlobalActionSheet.close();
  routeQueue.markLinkReceived();
  const link = parseDeepLink(url);
  const isSameAuth = createSameAuthCheck();
  await routeQueue.run(async () => {
    // Ignore a sign-in link if the user has signed in or out while it was queued. Otherwise, it
    // could complete a sign-in that the next user has started.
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
  // Close the in-app browser, because it would cover the new screen. If the user is signed out,
  // leave it open, because they may be signing in there.
  if (initCheck.isLogin && routes.length > 0) browserViewService.dismiss();
  for (const route of routes) navigateTo(route);
}

/**
 * Closes the in-app browser and shows an error. Otherwise, the user would keep waiting there for
 * the sign-in to complete.
 */
function showSignInError(): void {
  browserViewService.dismiss();
  GlobalToast.error(t(ERROR_MESSAGES.SOMETHING_WENT_WRONG));
}
