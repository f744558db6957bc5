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

/** On the other platform people have learnt another keyboard. */
export const hasCompletedCurrentPlatformOnboarding = (userInfo: UserInfo | null): boolean =>
  userInfo?.onboarding?.[PLATFORM]?.completed === true;

/** Back to the start, or to where `progress` says. The keyboard's own guides stay known. */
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

/**
 * After each sign-in: newcomers begin at the start, and whoever has finished
 * before passes over the exercises.
 */
async function resetOnboardingWithUserInfo(userInfo: UserInfo | null): Promise<void> {
  const { hasFinishOnboarding } = await getAppSettings();
  const hasFinishedBefore = hasAccountData(userInfo)
    ? hasCompletedCurrentPlatformOnboarding(userInfo)
    : hasFinishOnboarding;
  // In one write: an app that is closed in between would take them for new.
  await resetOnboarding(hasFinishedBefore ? await getReturningUserProgress() : {});
}

/** The last person's consent is not theirs, and neither is what they have learnt. */
const resetForNewUser = () =>
  resetOnboarding({ shouldShowUpgradeIntro: false, hasEverFinishOnboarding: false });

/**
 * For an answer that comes late: whoever has finished before goes on without the
 * exercises that are left, and nobody loses what they have done meanwhile. True for the former.
 */
async function skipExercises(userInfo: UserInfo): Promise<boolean> {
  const { completedOnboardingStep = 0, hasFinishOnboarding } = await getAppSettings();
  const hasFinishedExercises = hasFinishOnboarding || completedOnboardingStep >= TRANSLATE;
  if (hasFinishedExercises || !hasCompletedCurrentPlatformOnboarding(userInfo)) return false;
  await updateAppSettings(await getReturningUserProgress());
  return true;
}

async function getReturningUserProgress(): Promise<Partial<AppSettings>> {
  // The permissions first, then only the last page.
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

/** The record of a sign-in that the server did not answer knows nothing of the account. */
export const hasAccountData = (userInfo: UserInfo | null): boolean =>
  Boolean(userInfo?.created_at || userInfo?.onboarding);

async function isDeviceSetUp(): Promise<boolean> {
  const { checkKeyboardPermission, checkMicrophonePermission } = permissionInfoActions;
  try {
    await Promise.all([checkKeyboardPermission(), checkMicrophonePermission()]);
  } catch (error) {
    // What was last known decides.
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
