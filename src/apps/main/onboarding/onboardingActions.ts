import { reportFailure } from "../../../foundation/errorReporting";
import type { AppSettings } from "../../../foundation/native/stored/AppSettings";
import type { UserInfo } from "../../../foundation/native/stored/UserInfo";
import { IS_ANDROID, PLATFORM } from "../../../foundation/platformConstants";
import { appSettingsActions } from "../../../foundation/settings/appSettingsState";
import { appOnboardingStateActions } from "../../../foundation/state/appOnboardingState";
import { ONBOARDING_STEP_MAP } from "../../../keyboard-engine/onboardingSteps";
import { permissionInfoActions } from "./permissions/permissionInfoActions";
import { usePermissionInfoState } from "./permissions/permissionInfoState";

const { TRANSLATE, FINISH } = ONBOARDING_STEP_MAP;
const { getAppSettings, updateAppSettings } = appSettingsActions;

/**
 * Whether the user has finished the onboarding on this platform. The other platform doesn't count,
 * because its keyboard works differently.
 */
export const hasCompletedCurrentPlatformOnboarding = (userInfo: UserInfo | null): boolean =>
  userInfo?.onboarding?.[PLATFORM]?.completed === true;

/**
 * Restarts the onboarding, or sets it to the given progress. Guides in the keyboard that the user
 * has already finished stay finished.
 */
async function resetOnboarding(progress: Partial<AppSettings> = {}): Promise<void> {
  await updateAppSettings({
    hasAllowPrivate: false,
    hasActiveKeyboard: false,
    currentOnboardingStep: undefined,
    completedOnboardingStep: undefined,
    hasFinishOnboarding: false,
    ...progress,
  });
  await appOnboardingStateActions.updateAppOnboardingState((state) => ({
    hasStartDictation: false,
    hasStartEditDictation: false,
    hasStartEditSelected: false,
    hasStartTranslation: false,
    hasFinishDictation: false,
    hasFinishEditDictation: false,
    hasFinishEditSelected: false,
    hasFinishTranslation: false,
    hasFinishKeyboardSwipeGuide: state.hasFinishKeyboardSwipeGuide,
    hasFinishKeyboardSettingsGuide: state.hasFinishKeyboardSettingsGuide,
  }));
}

/** Resets the onboarding after a sign-in. Users who have finished it before skip the exercises. */
async function resetOnboardingWithUserInfo(userInfo: UserInfo | null): Promise<void> {
  const { hasFinishOnboarding } = await getAppSettings();
  const hasFinishedBefore = hasAccountData(userInfo)
    ? hasCompletedCurrentPlatformOnboarding(userInfo)
    : hasFinishOnboarding;
  // Write all settings at once. If the app were killed between two writes, it would treat the user
  // as new.
  await resetOnboarding(hasFinishedBefore ? await getReturningUserProgress() : {});
}

/**
 * Restarts the onboarding for a different user. Also resets the settings that decide whether to
 * show the upgrade intro, because they belong to the previous user.
 */
const resetForNewUser = () =>
  resetOnboarding({ shouldShowUpgradeIntro: false, hasEverFinishOnboarding: false });

/**
 * Skips the remaining exercises if a late server response shows that the user has finished the
 * onboarding before. Does nothing if the user has completed all exercises in the meantime. Returns
 * whether exercises were skipped.
 */
async function skipExercises(userInfo: UserInfo): Promise<boolean> {
  const { completedOnboardingStep = 0, hasFinishOnboarding } = await getAppSettings();
  const hasFinishedExercises = hasFinishOnboarding || completedOnboardingStep >= TRANSLATE;
  if (hasFinishedExercises || !hasCompletedCurrentPlatformOnboarding(userInfo)) return false;
  await updateAppSettings(await getReturningUserProgress());
  return true;
}

async function getReturningUserProgress(): Promise<Partial<AppSettings>> {
  // The user still has to grant the missing permissions, but then sees only the last step.
  if (!(await isDeviceSetUp())) {
    return { currentOnboardingStep: FINISH, completedOnboardingStep: TRANSLATE };
  }
  return {
    hasAllowPrivate: true,
    ...(IS_ANDROID && { hasActiveKeyboard: true }),
    currentOnboardingStep: FINISH,
    completedOnboardingStep: FINISH,
    hasFinishOnboarding: true,
  };
}

/**
 * Whether the user record contains account data. If the server doesn't respond during a sign-in,
 * the app stores a record without any.
 */
export const hasAccountData = (userInfo: UserInfo | null): boolean =>
  Boolean(userInfo?.created_at || userInfo?.onboarding);

async function isDeviceSetUp(): Promise<boolean> {
  const { checkKeyboardPermission, checkMicrophonePermission } = permissionInfoActions;
  try {
    await Promise.all([checkKeyboardPermission(), checkMicrophonePermission()]);
  } catch (error) {
    // Continue with the last known permissions.
    reportFailure("[Onboarding] check permission failed", error);
  }
  const permissionInfo = usePermissionInfoState.getState();
  return (
    permissionInfo.microphoneEnabled &&
    permissionInfo.keyboardEnabled &&
    permissionInfo.keyboardFullAccessEnabled &&
    (!IS_ANDROID || permissionInfo.keyboardActive)
  );
}

export const onboardingActions = {
  resetOnboarding: () => resetOnboarding(),
  resetOnboardingWithUserInfo,
  resetForNewUser,
  skipExercises,
};
