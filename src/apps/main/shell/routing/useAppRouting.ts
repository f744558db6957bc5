import { useEffect } from "react";
import { AppState, Linking } from "react-native";
import { TALVORAN_WWW_HOST } from "../../../../foundation/configConstants";
import { reportFailure } from "../../../../foundation/errorReporting";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { fetch } from "../../../../foundation/native/network";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../../foundation/tasks/promiseDelay";
import { withRetries } from "../../../../foundation/tasks/withRetries";
import { useRequestAppTracking } from "../../../../services/account/attribution/useRequestAppTracking";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { handleDeepLinkChange } from "../links/handleDeepLinkChange";
import { readLaunchLink } from "../links/readLaunchLink";
import { getOpenPages, navigateTo } from "../navigation/navigateTo";
import { resumeSignIn, resumeSignInAndNavigate } from "../signIn/signIn";
import { signInAttempt } from "../signIn/signInAttempt";
import { checkPermissionAndOnboarding } from "./checkPermissionAndOnboarding";
import { routeQueue } from "./routeQueue";

const LAUNCH_RETRY_DELAY_MS = 1000;

/**
 * Whether the app has already handled the link that opened its window. `Init` is mounted again
 * whenever the navigation is reset, and must not handle the link twice.
 */
let hasHandledLaunchLink = false;

/** Call this when the app's window closes, because another link may open the next window. */
export function resetUseInitURL(): void {
  hasHandledLaunchLink = false;
}

/** Navigates to the right screen on launch, on return to the foreground and on deep links. */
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
    let isMounted = true;
    /** Retries until a screen has opened. Otherwise, the user would be stuck on the logo. */
    const openFirstPage = async () => {
      while (true) {
        try {
          return await handleLaunchLink(() => handleAppStateChange("active"));
        } catch (error) {
          reportFailure("[Routing] The first page can't be opened:", error);
        }
        await promiseDelay(LAUNCH_RETRY_DELAY_MS);
        if (!isMounted || getOpenPages().length > 1) return;
        hasHandledLaunchLink = false;
      }
    };
    routeQueue.clearRecentLink();
    fireAndForget(openFirstPage());
    const subscriptions = [
      AppState.addEventListener("change", (state) => {
        fireAndForget(handleAppStateChange(state));
        if (state === "active") fireAndForget(resumeSignInAndNavigate());
      }),
      Linking.addEventListener("url", (link) => fireAndForget(handleDeepLinkChange(link))),
    ];
    return () => {
      isMounted = false;
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [requestTrackingRef]);
}

async function handleLaunchLink(continueWithoutLink: () => Promise<void>): Promise<void> {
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
  // Sending any request makes iOS ask the user for network access.
  if (!isNetworkEnabled) fetch(TALVORAN_WWW_HOST).catch(() => {});
  // Switch keyboards only while this app is in the foreground. Otherwise, the keyboard could change
  // while the user is typing in another app.
  const isInForeground = AppState.currentState === "active";
  if (isInForeground && isLogin && isPermissionEnabled && isOnboardingCompleted) {
    fireAndForget(keyboardStatusService.switchKeyboard());
  }
  if (route) navigateTo({ name: route });
  return route;
}
