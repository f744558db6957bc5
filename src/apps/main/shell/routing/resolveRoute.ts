import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import { ONBOARDING_STEP_MAP } from "../../../../keyboard-engine/onboardingSteps";
import type { RootRouteName } from "../navigation/RootStackParams";

/** The state that determines which screen to open. */
export interface RouteConditions {
  isLogin: boolean;
  settings: Pick<
    AppSettings,
    "hasAllowPrivate" | "completedOnboardingStep" | "hasFinishOnboarding" | "shouldShowUpgradeIntro"
  >;
  /** Whether the keyboard is enabled and has Full Access. */
  isKeyboardEnabled: boolean;
  isMicrophoneEnabled: boolean;
  isNetworkEnabled: boolean;
  isSurveySubmitted: boolean;
  /** Names of the screens that are currently open. */
  routes: RootRouteName[];
}

export interface InitCheckResult {
  isLogin: boolean;
  isPermissionEnabled: boolean;
  isOnboardingCompleted: boolean;
  isNetworkEnabled: boolean;
  /** The screen to open, or undefined if the user can stay on the current one. */
  route?: RootRouteName;
}

/** Determines which screen to open on launch, on return to the foreground and on deep links. */
export function resolveRoute(conditions: RouteConditions): InitCheckResult {
  const { isLogin, settings, isNetworkEnabled } = conditions;
  const isPermissionEnabled =
    conditions.isKeyboardEnabled &&
    conditions.isMicrophoneEnabled &&
    Boolean(settings.hasAllowPrivate);
  const isOnboardingCompleted =
    Boolean(settings.completedOnboardingStep) && settings.hasFinishOnboarding === true;
  const result = { isLogin, isPermissionEnabled, isOnboardingCompleted, isNetworkEnabled };
  return { ...result, route: getRequiredRoute(conditions, result) };
}

function getRequiredRoute(
  conditions: RouteConditions,
  result: InitCheckResult,
): RootRouteName | undefined {
  const { isLogin, settings, routes, isSurveySubmitted } = conditions;
  const { isPermissionEnabled, isOnboardingCompleted, isNetworkEnabled } = result;
  /**
   * Returns undefined if one of `pages` is already open, because the user can stay there.
   * Otherwise, returns `route`.
   */
  const getRouteUnlessOpen = (pages: RootRouteName[], route: RootRouteName) =>
    pages.some((page) => routes.includes(page)) ? undefined : route;

  if (!isNetworkEnabled && !(isLogin && isOnboardingCompleted)) return "NetworkAccess";
  if (!isLogin) return "Login";
  if (settings.shouldShowUpgradeIntro) return "UpgradeIntro";
  // The last onboarding screens navigate onwards themselves, so don't redirect while one of them is
  // open.
  if (isOnboardingCompleted) return getRouteUnlessOpen(["Onboarding", "Survey", "Main"], "Main");
  if (!isPermissionEnabled) return "PermissionAccess";
  const hasCompletedAllSteps =
    (settings.completedOnboardingStep ?? 0) >= ONBOARDING_STEP_MAP.FINISH;
  if (hasCompletedAllSteps && !isSurveySubmitted) return getRouteUnlessOpen(["Survey"], "Survey");
  return getRouteUnlessOpen(["PermissionAccess", "Survey", "Onboarding"], "Onboarding");
}
