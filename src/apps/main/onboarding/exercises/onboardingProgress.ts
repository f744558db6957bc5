import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import {
  ONBOARDING_STEP_LIST,
  ONBOARDING_STEP_MAP,
} from "../../../../keyboard-engine/onboardingSteps";

/** The settings that store the user's progress in the onboarding. */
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

// These functions return only the settings that change. If the current step is one that new users
// skip, the previous and the next step are the closest ones that aren't skipped.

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
 * Marks the current step as completed, unless the user has already completed it or a later step.
 */
export function completeCurrentStep(progress: OnboardingProgress): OnboardingProgress {
  const step = getCurrentStep(progress);
  if (hasCompletedStep(progress, step)) return {};
  const hasFinishOnboarding = step >= ONBOARDING_STEP_MAP.FINISH;
  return { completedOnboardingStep: step, hasFinishOnboarding };
}

/**
 * Completes all steps. The onboarding is finished only if the user has also answered the survey.
 */
export function completeOnboarding(
  progress: OnboardingProgress,
  isSurveySubmitted: boolean,
): OnboardingProgress {
  const { completedOnboardingStep = 0 } = progress;
  const { FINISH } = ONBOARDING_STEP_MAP;
  return {
    // Must be at least the last step, even if an earlier step is stored. Otherwise, `resolveRoute`
    // wouldn't open the survey.
    completedOnboardingStep: Math.max(getCurrentStep(progress), completedOnboardingStep, FINISH),
    hasFinishOnboarding: isSurveySubmitted,
  };
}
