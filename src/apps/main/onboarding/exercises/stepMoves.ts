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

/** Somebody can stand on a step that the way leaves out: it goes on from there. */
export const stepBefore = (step: number) => ONBOARDING_STEP_LIST.findLast((other) => other < step);
export const stepAfter = (step: number) => ONBOARDING_STEP_LIST.find((other) => other > step);

const isFinish = (step: number) => step >= ONBOARDING_STEP_MAP.FINISH;

export const hasCompleted = ({ completedOnboardingStep = 0 }: Progress, step: number): boolean =>
  completedOnboardingStep >= step;

/** What is stored once the current step is done. Who has come further keeps that. */
export function completeStep(progress: Progress): Partial<Progress> {
  const step = currentStepOf(progress);
  if (hasCompleted(progress, step)) return {};
  return { completedOnboardingStep: step, hasFinishOnboarding: isFinish(step) };
}

/** The end. Without the answers to the last questions it is not quite one. */
export const completeOnboarding = (
  progress: Progress,
  isSurveySubmitted: boolean,
): Partial<Progress> => ({
  // The first page reads from it that only the questions are left, whatever step was stored.
  completedOnboardingStep: Math.max(currentStepOf(progress), ONBOARDING_STEP_MAP.FINISH),
  hasFinishOnboarding: isSurveySubmitted,
});
