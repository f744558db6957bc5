import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import {
  ONBOARDING_STEP_LIST,
  ONBOARDING_STEP_MAP,
} from "../../../../keyboard-engine/onboardingSteps";

/** How far somebody has come, as it is stored. */
export type Progress = Pick<
  AppSettings,
  "currentOnboardingStep" | "completedOnboardingStep" | "hasFinishOnboarding"
>;

export const currentStepOf = ({ currentOnboardingStep }: Progress): number =>
  currentOnboardingStep ?? ONBOARDING_STEP_MAP.START_DICTATE;

export const hasCompleted = ({ completedOnboardingStep = 0 }: Progress, step: number): boolean =>
  completedOnboardingStep >= step;

// Each move gives what it changes. Somebody can stand on a step that the way leaves out: it goes on from there.

export function stepBack(progress: Progress): Progress {
  const current = currentStepOf(progress);
  const before = ONBOARDING_STEP_LIST.findLast((step) => step < current);
  return before ? { currentOnboardingStep: before } : {};
}

export function stepOn(progress: Progress): Progress {
  const current = currentStepOf(progress);
  const next = ONBOARDING_STEP_LIST.find((step) => step > current);
  return next ? { ...completeStep(progress), currentOnboardingStep: next } : {};
}

/** The current step is done. Who has come further keeps that. */
export function completeStep(progress: Progress): Progress {
  const step = currentStepOf(progress);
  if (hasCompleted(progress, step)) return {};
  const hasFinishOnboarding = step >= ONBOARDING_STEP_MAP.FINISH;
  return { completedOnboardingStep: step, hasFinishOnboarding };
}

/** The end. Without the answers to the last questions it is not quite one. */
export function completeOnboarding(progress: Progress, isSurveySubmitted: boolean): Progress {
  const { completedOnboardingStep = 0 } = progress;
  const { FINISH } = ONBOARDING_STEP_MAP;
  return {
    // The first page reads from it that only the questions are left, whatever step was stored.
    completedOnboardingStep: Math.max(currentStepOf(progress), completedOnboardingStep, FINISH),
    hasFinishOnboarding: isSurveySubmitted,
  };
}
