import { useEffect } from "react";
import { AppState, Linking } from "react-native";
import { TALVORAN_WWW_HOST } from "../../../../foundation/configConstants";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { fetch } from "../../../../foundation/native/network";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { useRequestAppTracking } from "../../../../services/account/attribution/useRequestAppTracking";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { handleDeepLinkChange } from "../links/handleDeepLinkChange";
import { readLaunchLink } from "../links/readLaunchLink";
import { goTo } from "../navigation/goTo";
import { resumeAndReroute, resumeSignIn } from "../signIn/signIn";
import { signInRequest } from "../signIn/signInRequest";
import { checkPermissionAndOnboarding } from "./checkPermissionAndOnboarding";
import { routeQueue } from "./routeQueue";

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
      if (state !== "active" || routeQueue.hasFreshLink()) return;
      await routeQueue.run(async () => {
        const route = await goOn();
        if (route === "Login" || route === "Main") fireAndForget(askForTracking.current());
      });
    };
    routeQueue.forgetLink();
    fireAndForget(start(() => handleAppStateChange("active")));
    const subscriptions = [
      AppState.addEventListener("change", (state) => {
        fireAndForget(handleAppStateChange(state));
        if (state === "active") fireAndForget(resumeAndReroute());
      }),
      Linking.addEventListener("url", (link) => fireAndForget(handleDeepLinkChange(link))),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [askForTracking]);
}

async function start(goOn: () => Promise<void>): Promise<void> {
  if (hasStarted) return goOn();
  hasStarted = true;
  fireAndForget(signInRequest.followClock());
  await resumeSignIn();
  const link = await withRetries(readLaunchLink);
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
    fireAndForget(keyboardStatusService.switchKeyboard());
  }
  if (route) goTo({ name: route });
  return route;
}
