import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import { ONBOARDING_STEP_MAP } from "../../../../keyboard-engine/onboardingSteps";
import type { RootRoute } from "../navigation/RootStackParams";

/** All that decides where somebody goes. */
export interface RouteConditions {
  isLogin: boolean;
  settings: Pick<
    AppSettings,
    "hasAllowPrivate" | "completedOnboardingStep" | "hasFinishOnboarding" | "shouldShowUpgradeIntro"
  >;
  /** Enabled, with full access. */
  isKeyboardEnabled: boolean;
  isMicrophoneEnabled: boolean;
  isNetworkEnabled: boolean;
  isSurveySubmitted: boolean;
  /** The pages that are open. */
  routes: RootRoute[];
}

export interface InitCheckResult {
  isLogin: boolean;
  isPermissionEnabled: boolean;
  isOnboardingCompleted: boolean;
  isNetworkEnabled: boolean;
  /** The page to go to; none when people may stay where they are. */
  route?: RootRoute;
}

/** Where somebody goes when the app starts, comes back, or was called by a link. */
export function resolveRoute(standing: RouteConditions): InitCheckResult {
  const { isLogin, settings, isNetworkEnabled } = standing;
  const isPermissionEnabled =
    standing.isKeyboardEnabled && standing.isMicrophoneEnabled && Boolean(settings.hasAllowPrivate);
  const isOnboardingCompleted =
    Boolean(settings.completedOnboardingStep) && settings.hasFinishOnboarding === true;
  const result = { isLogin, isPermissionEnabled, isOnboardingCompleted, isNetworkEnabled };
  return { ...result, route: chooseRoute(standing, result) };
}

function chooseRoute(standing: RouteConditions, result: InitCheckResult): RootRoute | undefined {
  const { isLogin, settings, routes, isSurveySubmitted } = standing;
  const { isPermissionEnabled, isOnboardingCompleted, isNetworkEnabled } = result;
  /** Who is on one of these pages stays there. */
  const unlessOn = (pages: RootRoute[], route: RootRoute) =>
    pages.some((page) => routes.includes(page)) ? undefined : route;

  if (!isNetworkEnabled && !(isLogin && isOnboardingCompleted)) return "NetworkAccess";
  if (!isLogin) return "Login";
  if (settings.shouldShowUpgradeIntro) return "UpgradeIntro";
  // The last steps show themselves out.
  if (isOnboardingCompleted) return unlessOn(["Onboarding", "Survey", "Main"], "Main");
  if (!isPermissionEnabled) return "PermissionAccess";
  const isThrough = (settings.completedOnboardingStep ?? 0) >= ONBOARDING_STEP_MAP.FINISH;
  if (isThrough && !isSurveySubmitted) return unlessOn(["Survey"], "Survey");
  return unlessOn(["PermissionAccess", "Survey", "Onboarding"], "Onboarding");
}
