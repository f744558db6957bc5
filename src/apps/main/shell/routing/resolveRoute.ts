import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import { ONBOARDING_STEP_MAP } from "../../../../keyboard-engine/onboardingSteps";
import type { RootRouteName } from "../navigation/RootStackParams";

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
  routes: RootRouteName[];
}

export interface InitCheckResult {
  isLogin: boolean;
  isPermissionEnabled: boolean;
  isOnboardingCompleted: boolean;
  isNetworkEnabled: boolean;
  /** The page to go to; none when people may stay where they are. */
  route?: RootRouteName;
}

/** Where somebody goes when the app starts, comes back, or was called by a link. */
export function resolveRoute(conditions: RouteConditions): InitCheckResult {
  const { isLogin, settings, isNetworkEnabled } = conditions;
  const isPermissionEnabled =
    conditions.isKeyboardEnabled &&
    conditions.isMicrophoneEnabled &&
    Boolean(settings.hasAllowPrivate);
  const isOnboardingCompleted =
    Boolean(settings.completedOnboardingStep) && settings.hasFinishOnboarding === true;
  const result = { isLogin, isPermissionEnabled, isOnboardingCompleted, isNetworkEnabled };
  return { ...result, route: chooseRoute(conditions, result) };
}

function chooseRoute(
  conditions: RouteConditions,
  result: InitCheckResult,
): RootRouteName | undefined {
  const { isLogin, settings, routes, isSurveySubmitted } = conditions;
  const { isPermissionEnabled, isOnboardingCompleted, isNetworkEnabled } = result;
  /** Who is on one of these pages stays there. */
  const routeUnlessOpen = (pages: RootRouteName[], route: RootRouteName) =>
    pages.some((page) => routes.includes(page)) ? undefined : route;

  if (!isNetworkEnabled && !(isLogin && isOnboardingCompleted)) return "NetworkAccess";
  if (!isLogin) return "Login";
  if (settings.shouldShowUpgradeIntro) return "UpgradeIntro";
  // The last steps show themselves out.
  if (isOnboardingCompleted) return routeUnlessOpen(["Onboarding", "Survey", "Main"], "Main");
  if (!isPermissionEnabled) return "PermissionAccess";
  const hasCompletedAllSteps =
    (settings.completedOnboardingStep ?? 0) >= ONBOARDING_STEP_MAP.FINISH;
  if (hasCompletedAllSteps && !isSurveySubmitted) return routeUnlessOpen(["Survey"], "Survey");
  return routeUnlessOpen(["PermissionAccess", "Survey", "Onboarding"], "Onboarding");
}
