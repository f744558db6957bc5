import { useEffect } from "react";
import { AppState, Linking } from "react-native";
import { TALVORAN_WWW_HOST } from "../../../../foundation/configConstants";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { fetch } from "../../../../foundation/native/network";
import { insist } from "../../../../foundation/tasks/insist";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { useRequestAppTracking } from "../../../../services/account/attribution/useRequestAppTracking";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { handleDeepLinkChange } from "../links/handleDeepLinkChange";
import { readLaunchLink } from "../links/readLaunchLink";
import { goTo } from "../navigation/goTo";
import { comeBack, resumeSignIn } from "../signIn/signIn";
import { signInRequest } from "../signIn/signInRequest";
import { checkPermissionAndOnboarding } from "./checkPermissionAndOnboarding";
import { decisions } from "./decisions";

/** The window opens once; this page comes back more often. */
let hasStarted = false;

/** The window is closed: another link may open the next one. */
export function resetUseInitURL(): void {
  hasStarted = false;
}

/** Goes on from the first page, and again whenever the app comes back or a link arrives. */
export function useFirstRoute(): void {
  const { requestAppTrackingWithRetry } = useRequestAppTracking();
  const askForTracking = useLatestRef(requestAppTrackingWithRetry);
  useEffect(() => {
    const handleAppStateChange = async (state: string) => {
      if (state !== "active" || decisions.hasFreshLink()) return;
      await decisions.run(async () => {
        const route = await goOn();
        if (route === "Login" || route === "Main") runBeside(askForTracking.current());
      });
    };
    decisions.forgetLink();
    runBeside(start(() => handleAppStateChange("active")));
    const subscriptions = [
      AppState.addEventListener("change", (state) => {
        runBeside(handleAppStateChange(state));
        if (state === "active") runBeside(comeBack());
      }),
      Linking.addEventListener("url", (link) => runBeside(handleDeepLinkChange(link))),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [askForTracking]);
}

async function start(goOn: () => Promise<void>): Promise<void> {
  if (hasStarted) return goOn();
  hasStarted = true;
  runBeside(signInRequest.followClock());
  await resumeSignIn();
  const link = await insist(readLaunchLink);
  return link ? handleDeepLinkChange({ url: link }) : goOn();
}

async function goOn() {
  const { isLogin, isPermissionEnabled, isOnboardingCompleted, isNetworkEnabled, route } =
    await checkPermissionAndOnboarding();
  // The system asks for that permission at the first request.
  if (!isNetworkEnabled) fetch(TALVORAN_WWW_HOST).catch(() => {});
  // Not behind another app, where the user may be typing.
  const isInFront = AppState.currentState === "active";
  if (isInFront && isLogin && isPermissionEnabled && isOnboardingCompleted) {
    runBeside(keyboardStatusService.switchKeyboard());
  }
  if (route) goTo({ name: route });
  return route;
}
