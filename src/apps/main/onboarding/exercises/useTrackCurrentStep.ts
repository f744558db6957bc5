import { useEffect } from "react";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { ONBOARDING_STEP_MAP as STEP } from "../../../../keyboard-engine/onboardingSteps";
import { onboardingAnalysisService } from "../../../../services/account/reports/onboardingAnalysisService";
import { OnboardingStepViewedId } from "../../../../services/account/reports/onboardingStepNames";

const VIEWED_STEP_IDS: Record<number, OnboardingStepViewedId | undefined> = {
  [STEP.START_DICTATE]: OnboardingStepViewedId.DictateIntro,
  [STEP.DICTATE]: OnboardingStepViewedId.DictateSample,
  [STEP.START_EDIT]: OnboardingStepViewedId.EditIntro,
  [STEP.EDIT_SELECTED]: OnboardingStepViewedId.EditSample,
  [STEP.START_TRANSLATE]: OnboardingStepViewedId.TranslateIntro,
  [STEP.SET_TRANSLATE_LANGUAGE]: OnboardingStepViewedId.TranslateTargetLanguage,
  [STEP.TRANSLATE]: OnboardingStepViewedId.TranslateSample,
  [STEP.FINISH]: OnboardingStepViewedId.FeatureOverview,
};

/**
 * Sends the current step to the keyboard, and reports to the server which steps the user has
 * viewed.
 */
export function useTrackCurrentStep(step: number, isKeyboardReady: boolean): void {
  useEffect(() => {
    const { updateAppOnboardingState } = appOnboardingStateActions;
    fireAndForget(updateAppOnboardingState({ currentOnboardingStep: step }));
  }, [step]);
  useEffect(() => () => fireAndForget(appOnboardingStateActions.keepOnlyOnboardingProgress()), []);
  const viewedStepId = isKeyboardReady
    ? VIEWED_STEP_IDS[step]
    : OnboardingStepViewedId.SwitchKeyboard;
  useEffect(() => {
    if (viewedStepId)
      fireAndForget(onboardingAnalysisService.sendOnboardingStepViewed(viewedStepId));
  }, [viewedStepId]);
}
