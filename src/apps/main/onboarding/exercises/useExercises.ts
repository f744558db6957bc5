import { playImpact } from "../../../../foundation/playImpact";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import { needsKeyboard } from "../../../../keyboard-engine/onboardingSteps";
import { onboardingSurveyActions } from "../../../../services/account/survey/onboardingSurveyActions";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { resetNavigation } from "../../shell/navigation/resetNavigation";
import {
  completeOnboarding,
  completeStep,
  currentStepOf,
  type Progress,
  stepBack,
  stepOn,
} from "./stepMoves";
import { useKeyboardWatch } from "./useKeyboardWatch";
import { useShownStep } from "./useShownStep";

const store = (change: Progress & { hasActiveKeyboard?: boolean }) =>
  runWithErrorToast(appSettingsActions.updateAppSettings(change));

/** Where somebody stands among the exercises, and every way from there. */
export function useExercises(raiseKeyboard: () => void) {
  const progress = useAppSettingsState();
  const step = currentStepOf(progress);
  const [isKeyboardReady, setKeyboardReady] = useKeyboardWatch(step, raiseKeyboard);
  useShownStep(step, isKeyboardReady);

  const move = (change: Progress) => {
    playImpact();
    const { currentOnboardingStep: target } = change;
    if (target === undefined) return;
    // The keyboard comes up while the page changes.
    if (needsKeyboard(target)) raiseKeyboard();
    store(change);
  };
  return {
    progress,
    isKeyboardReady,
    takeKeyboard() {
      store({ hasActiveKeyboard: true });
      setKeyboardReady(true);
      playImpact();
      if (needsKeyboard(step)) raiseKeyboard();
    },
    goBack: () => move(stepBack(progress)),
    goOn: () => move(stepOn(progress)),
    succeed: () => store(completeStep(progress)),
    finish: () => runWithErrorToast(finish(progress)),
  };
}

export type Exercises = ReturnType<typeof useExercises>;

async function finish(progress: Progress): Promise<void> {
  playImpact();
  const isSubmitted = await onboardingSurveyActions.checkOnboardingSurveySubmitted();
  await appSettingsActions.updateAppSettings(completeOnboarding(progress, isSubmitted));
  resetNavigation(isSubmitted ? undefined : "Survey");
}
