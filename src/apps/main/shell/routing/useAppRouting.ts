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
import { navigateTo } from "../navigation/navigateTo";
import { resumeAndReroute, resumeSignIn } from "../signIn/signIn";
import { signInAttempt } from "../signIn/signInAttempt";
import { checkPermissionAndOnboarding } from "./checkPermissionAndOnboarding";
import { routeQueue } from "./routeQueue";

/** The window opens once; this page comes back more often. */
let hasHandledLaunchLink = false;

/** The window is closed: another link may open the next one. */
export function resetUseInitURL(): void {
  hasHandledLaunchLink = false;
}

/** Goes on from the first page, and again whenever the app comes back or a link arrives. */
export function useAppRouting(): void {
  const { requestAppTrackingWithRetry } = useRequestAppTracking();
  const requestTrackingRef = useLatestRef(requestAppTrackingWithRetry);
  useEffect(() => {
    const handleAppStateChange = async (state: string) => {
      if (state !== "active" || routeQueue.hasRecentLink()) return;
      await routeQueue.run(async () => {
        const route = await openRequiredPage();
        if (route === "Login" || route === "Main") fireAndForget(requestTrackingRef.current());
      });
    };
    routeQueue.clearRecentLink();
    fireAndForget(handleLaunch(() => handleAppStateChange("active")));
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
  }, [requestTrackingRef]);
}

async function handleLaunch(continueWithoutLink: () => Promise<void>): Promise<void> {
  if (hasHandledLaunchLink) return continueWithoutLink();
  hasHandledLaunchLink = true;
  fireAndForget(signInAttempt.adjustToClockChange());
  await resumeSignIn();
  const link = await withRetries(readLaunchLink);
  return link ? handleDeepLinkChange({ url: link }) : continueWithoutLink();
}

async function openRequiredPage() {
  const { isLogin, isPermissionEnabled, isOnboardingCompleted, isNetworkEnabled, route } =
    await checkPermissionAndOnboarding();
  // The system asks for that permission at the first request.
  if (!isNetworkEnabled) fetch(TALVORAN_WWW_HOST).catch(() => {});
  // Not behind another app, where the user may be typing.
  const isInForeground = AppState.currentState === "active";
  if (isInForeground && isLogin && isPermissionEnabled && isOnboardingCompleted) {
    fireAndForget(keyboardStatusService.switchKeyboard());
  }
  if (route) navigateTo({ name: route });
  return route;
}
