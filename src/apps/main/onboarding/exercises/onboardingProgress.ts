import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import {
  ONBOARDING_STEP_LIST,
  ONBOARDING_STEP_MAP,
} from "../../../../keyboard-engine/onboardingSteps";

/** Settings that store the user's onboarding progress. */
export type OnboardingProgress = Pick<
  AppSettings,
  "currentOnboardingStep" | "completedOnboardingStep" | "hasFinishOnboarding"
>;

export const getCurrentStep = ({ currentOnboardingStep }: OnboardingProgress): number =>
  currentOnboardingStep ?? ONBOARDING_STEP_MAP.START_DICTATE;

export const hasCompletedStep = (
  { completedOnboardingStep = 0 }: OnboardingProgress,
  step: number,
): boolean => completedOnboardingStep >= step;

// The following functions return the settings to update. The next or previous step is always one of
// `ONBOARDING_STEP_LIST`, even if the stored current step isn't.

export function moveToPreviousStep(progress: OnboardingProgress): OnboardingProgress {
  const current = getCurrentStep(progress);
  const previous = ONBOARDING_STEP_LIST.findLast((step) => step < current);
  return previous ? { currentOnboardingStep: previous } : {};
}

export function moveToNextStep(progress: OnboardingProgress): OnboardingProgress {
  const current = getCurrentStep(progress);
  const next = ONBOARDING_STEP_LIST.find((step) => step > current);
  return next ? { ...completeCurrentStep(progress), currentOnboardingStep: next } : {};
}

/**
 * Marks the current step as completed, unless this step or a later one is already completed.
 * Completing the last step also marks the whole onboarding as finished.
 */
export function completeCurrentStep(progress: OnboardingProgress): OnboardingProgress {
  const step = getCurrentStep(progress);
  if (hasCompletedStep(progress, step)) return {};
  const hasFinishOnboarding = step >= ONBOARDING_STEP_MAP.FINISH;
  return { completedOnboardingStep: step, hasFinishOnboarding };
}

/**
 * Marks all steps as completed. Marks the whole onboarding as finished only if the user has also
 * submitted the survey.
 */
export function completeOnboarding(
  progress: OnboardingProgress,
  isSurveySubmitted: boolean,
): OnboardingProgress {
  const { completedOnboardingStep = 0 } = progress;
  const { FINISH } = ONBOARDING_STEP_MAP;
  return {
    // Store at least the last step, even if the current step is an earlier one. Otherwise,
    // `resolveRoute` wouldn't open the survey.
    completedOnboardingStep: Math.max(getCurrentStep(progress), completedOnboardingStep, FINISH),
    hasFinishOnboarding: isSurveySubmitted,
  };
}
