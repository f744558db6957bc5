import { browserViewService } from "../../../../foundation/browserViewService";
import { ERROR_MESSAGES } from "../../../../foundation/errorMessages";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { t } from "../../../../i18n/i18n";
import { createAuthGuard } from "../../../../services/auth/authChanges";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { seesDebugPage } from "../../screens/debug/seesDebugPage";
import { checkPermissionAndOnboarding } from "../firstRoute/checkPermissionAndOnboarding";
import { routeQueue } from "../firstRoute/routeQueue";
import { goTo } from "../navigation/goTo";
import { hasCredentials, signInRequest, wantsSignIn } from "../signIn/signInRequest";
import { getLinkRoutes } from "./getLinkRoutes";
import { type ParsedDeepLink, parseDeepLink, SCHEME } from "./parseDeepLink";
import { recordForKeyboard } from "./recordForKeyboard";

/** Goes where a link leads, if that one is ours. */
export async function handleDeepLinkChange({ url }: { url: string }): Promise<void> {
  if (!url.startsWith(SCHEME)) return;
  if (GlobalActionSheet.getState()?.isOpen) GlobalActionSheet.close();
  routeQueue.linkCame();
  const link = parseDeepLink(url);
  const isSamePerson = createAuthGuard();
  await routeQueue.run(async () => {
    // By its turn its person may have been in and out again, and the next one have pressed the button.
    if (isSamePerson() || !wantsSignIn(link.params)) await follow(link);
  });
}

async function follow(link: ParsedDeepLink): Promise<void> {
  const [check, canSignIn, isStaff] = await Promise.all([
    checkPermissionAndOnboarding(),
    hasCredentials(link.params) && signInRequest.isOpen(),
    link.mainPath === "Debug" && seesDebugPage(),
  ]);
  if (IS_IOS && (await recordForKeyboard(link, check))) return browserViewService.dismiss();
  if (!check.isLogin && !canSignIn && wantsSignIn(link.params)) refuseSignIn();
  const moves = getLinkRoutes(link, check, { canSignIn, isStaff });
  // A web page would lie over them. Who is not signed in yet may be doing so there.
  if (check.isLogin && moves.length > 0) browserViewService.dismiss();
  for (const move of moves) goTo(move);
}

/** Whoever waits behind the website would never learn that it was in vain. */
function refuseSignIn(): void {
  browserViewService.dismiss();
  GlobalToast.error(t(ERROR_MESSAGES.SOMETHING_WENT_WRONG));
}
