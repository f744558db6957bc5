import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import {
  ONBOARDING_STEP_LIST,
  ONBOARDING_STEP_MAP,
} from "../../../../keyboard-engine/onboardingSteps";

/** How far somebody has come, as it is stored. */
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

// Each move gives what it changes. Somebody can stand on a step that the way leaves out: it goes on from there.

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

/** The current step is done. Who has come further keeps that. */
export function completeCurrentStep(progress: OnboardingProgress): OnboardingProgress {
  const step = getCurrentStep(progress);
  if (hasCompletedStep(progress, step)) return {};
  const hasFinishOnboarding = step >= ONBOARDING_STEP_MAP.FINISH;
  return { completedOnboardingStep: step, hasFinishOnboarding };
}

/** The end. Without the answers to the last questions it is not quite one. */
export function completeOnboarding(
  progress: OnboardingProgress,
  isSurveySubmitted: boolean,
): OnboardingProgress {
  const { completedOnboardingStep = 0 } = progress;
  const { FINISH } = ONBOARDING_STEP_MAP;
  return {
    // The first page reads from it that only the questions are left, whatever step was stored.
    completedOnboardingStep: Math.max(getCurrentStep(progress), completedOnboardingStep, FINISH),
    hasFinishOnboarding: isSurveySubmitted,
  };
}
