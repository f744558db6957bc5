import { playHapticFeedback } from "../../../../foundation/playHapticFeedback";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import { needsKeyboard } from "../../../../keyboard-engine/onboardingSteps";
import { onboardingSurveyActions } from "../../../../services/account/survey/onboardingSurveyActions";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { resetNavigation } from "../../shell/navigation/resetNavigation";
import {
  completeCurrentStep,
  completeOnboarding,
  getCurrentStep,
  moveToNextStep,
  moveToPreviousStep,
  type OnboardingProgress,
} from "./onboardingProgress";
import { useKeyboardReadyState } from "./useKeyboardReadyState";
import { useTrackCurrentStep } from "./useTrackCurrentStep";

const saveOnboardingProgress = (change: OnboardingProgress & { hasActiveKeyboard?: boolean }) =>
  runWithErrorToast(appSettingsActions.updateAppSettings(change));

/** Returns the user's progress in the exercises, and functions to navigate between the steps. */
export function useExerciseNavigation(showKeyboard: () => void) {
  const progress = useAppSettingsState();
  const step = getCurrentStep(progress);
  const [isKeyboardReady, setKeyboardReady] = useKeyboardReadyState(step, showKeyboard);
  useTrackCurrentStep(step, isKeyboardReady);

  const applyStepChange = (change: OnboardingProgress) => {
    playHapticFeedback();
    const { currentOnboardingStep: nextStep } = change;
    if (nextStep === undefined) return;
    // Open the keyboard immediately, while the screen changes to the next step.
    if (needsKeyboard(nextStep)) showKeyboard();
    saveOnboardingProgress(change);
  };
  return {
    progress,
    isKeyboardReady,
    handleKeyboardActivated() {
      saveOnboardingProgress({ hasActiveKeyboard: true });
      setKeyboardReady(true);
      playHapticFeedback();
      if (needsKeyboard(step)) showKeyboard();
    },
    goToPreviousStep: () => applyStepChange(moveToPreviousStep(progress)),
    goToNextStep: () => applyStepChange(moveToNextStep(progress)),
    completeExercise: () => saveOnboardingProgress(completeCurrentStep(progress)),
    finishOnboarding: () => runWithErrorToast(finishOnboarding(progress)),
  };
}

export type ExerciseNavigation = ReturnType<typeof useExerciseNavigation>;

async function finishOnboarding(progress: OnboardingProgress): Promise<void> {
  playHapticFeedback();
  const isSurveySubmitted = await onboardingSurveyActions.checkOnboardingSurveySubmitted();
  await appSettingsActions.updateAppSettings(completeOnboarding(progress, isSurveySubmitted));
  resetNavigation(isSurveySubmitted ? undefined : "Survey");
}
