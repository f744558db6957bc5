import { expect, test } from "vitest";
import {
  completeCurrentStep,
  completeOnboarding,
  moveToNextStep,
  moveToPreviousStep,
} from "./onboardingProgress";

/**
 * Values of `completedOnboardingStep` with which each row is tested. `completedAfterwards` contains
 * the expected results in the same order.
 */
const COMPLETED_STEPS = [undefined, 1, 2, 3, 4, 5, 6, 7, 8, 9, 12];

test.each([
  // The onboarding skips steps 3 to 5, but one of them may still be stored as the user's current
  // step.
  {
    stored: undefined,
    previous: undefined,
    next: 2,
    completedAfterwards: [1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 12],
  },
  { stored: 1, previous: 1, next: 2, completedAfterwards: [1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 12] },
  { stored: 2, previous: 1, next: 6, completedAfterwards: [2, 2, 2, 3, 4, 5, 6, 7, 8, 9, 12] },
  { stored: 3, previous: 2, next: 6, completedAfterwards: [3, 3, 3, 3, 4, 5, 6, 7, 8, 9, 12] },
  { stored: 4, previous: 2, next: 6, completedAfterwards: [4, 4, 4, 4, 4, 5, 6, 7, 8, 9, 12] },
  { stored: 5, previous: 2, next: 6, completedAfterwards: [5, 5, 5, 5, 5, 5, 6, 7, 8, 9, 12] },
  { stored: 6, previous: 2, next: 7, completedAfterwards: [6, 6, 6, 6, 6, 6, 6, 7, 8, 9, 12] },
  { stored: 7, previous: 6, next: 8, completedAfterwards: [7, 7, 7, 7, 7, 7, 7, 7, 8, 9, 12] },
  { stored: 8, previous: 7, next: 9, completedAfterwards: [8, 8, 8, 8, 8, 8, 8, 8, 8, 9, 12] },
  { stored: 9, previous: 8, next: 9, completedAfterwards: [9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 12] },
  // Step 11 doesn't exist. It is treated like a step after the last one.
  {
    stored: 11,
    previous: 9,
    next: 11,
    completedAfterwards: [11, 11, 11, 11, 11, 11, 11, 11, 11, 11, 12],
  },
])(
  "calculates the previous, next and completed onboarding steps if the current step is $stored",
  ({ stored, previous, next, completedAfterwards }) => {
    COMPLETED_STEPS.forEach((completed, index) => {
      const progress = { currentOnboardingStep: stored, completedOnboardingStep: completed };
      const createExpectedProgress = (step?: number, completedStep = completed) => ({
        currentOnboardingStep: step,
        completedOnboardingStep: completedStep,
      });
      const hasNextStep = next !== stored;
      expect({ ...progress, ...moveToPreviousStep(progress) }).toEqual(
        createExpectedProgress(previous),
      );
      expect({ ...progress, ...moveToNextStep(progress) }).toMatchObject(
        createExpectedProgress(next, hasNextStep ? completedAfterwards[index] : completed),
      );
      expect({ ...progress, ...completeCurrentStep(progress) }).toMatchObject(
        createExpectedProgress(stored, completedAfterwards[index]),
      );
      for (const hasFinishOnboarding of [false, true]) {
        expect({ ...progress, ...completeOnboarding(progress, hasFinishOnboarding) }).toEqual({
          ...createExpectedProgress(stored, Math.max(completedAfterwards[index] ?? 0, 9)),
          hasFinishOnboarding,
        });
      }
    });
  },
);

test("marks the onboarding as finished only after the final screen, not after the last exercise", () => {
  expect(completeCurrentStep({ currentOnboardingStep: 8, hasFinishOnboarding: true })).toEqual({
    completedOnboardingStep: 8,
    hasFinishOnboarding: false,
  });
});
