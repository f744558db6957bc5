import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import { ONBOARDING_STEP_MAP } from "../../../../keyboard-engine/onboardingSteps";
import type { RootRouteName } from "../navigation/RootStackParams";

/** Everything that determines which page opens. */
export interface RouteConditions {
  isLogin: boolean;
  settings: Pick<
    AppSettings,
    "hasAllowPrivate" | "completedOnboardingStep" | "hasFinishOnboarding" | "shouldShowUpgradeIntro"
  >;
  /** Whether the keyboard is enabled and has full access. */
  isKeyboardEnabled: boolean;
  isMicrophoneEnabled: boolean;
  isNetworkEnabled: boolean;
  isSurveySubmitted: boolean;
  /** The names of the open pages. */
  routes: RootRouteName[];
}

export interface InitCheckResult {
  isLogin: boolean;
  isPermissionEnabled: boolean;
  isOnboardingCompleted: boolean;
  isNetworkEnabled: boolean;
  /** The page to open; undefined if the user can stay where they are. */
  route?: RootRouteName;
}

/**
 * Determines which page to open when the app starts, returns to the foreground or receives a link.
 */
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
  /** Returns `route`, or undefined if one of `pages` is open, because the user then stays there. */
  const routeUnlessOpen = (pages: RootRouteName[], route: RootRouteName) =>
    pages.some((page) => routes.includes(page)) ? undefined : route;

  if (!isNetworkEnabled && !(isLogin && isOnboardingCompleted)) return "NetworkAccess";
  if (!isLogin) return "Login";
  if (settings.shouldShowUpgradeIntro) return "UpgradeIntro";
  // The last pages of the onboarding open the next page themselves.
  if (isOnboardingCompleted) return routeUnlessOpen(["Onboarding", "Survey", "Main"], "Main");
  if (!isPermissionEnabled) return "PermissionAccess";
  const hasCompletedAllSteps =
    (settings.completedOnboardingStep ?? 0) >= ONBOARDING_STEP_MAP.FINISH;
  if (hasCompletedAllSteps && !isSurveySubmitted) return routeUnlessOpen(["Survey"], "Survey");
  return routeUnlessOpen(["PermissionAccess", "Survey", "Onboarding"], "Onboarding");
}
