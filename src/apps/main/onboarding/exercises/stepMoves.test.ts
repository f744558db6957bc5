import { expect, test } from "vitest";
import { completeOnboarding, completeStep, stepAfter, stepBefore } from "./stepMoves";

test.each([
  // The steps 3 to 5 are left out of the way, and somebody can still stand there.
  { step: 1, before: undefined, after: 2 },
  { step: 2, before: 1, after: 6 },
  { step: 3, before: 2, after: 6 },
  { step: 5, before: 2, after: 6 },
  { step: 6, before: 2, after: 7 },
  { step: 9, before: 8, after: undefined },
  { step: 12, before: 9, after: undefined },
])("from step $step", ({ step, before, after }) => {
  expect([stepBefore(step), stepAfter(step)]).toEqual([before, after]);
});

test.each([
  ["a newcomer", {}, { completedOnboardingStep: 1, hasFinishOnboarding: false }],
  [
    "on the way",
    { currentOnboardingStep: 8, completedOnboardingStep: 7 },
    { completedOnboardingStep: 8, hasFinishOnboarding: false },
  ],
  ["on a step done before", { currentOnboardingStep: 2, completedOnboardingStep: 2 }, {}],
  ["back from further on", { currentOnboardingStep: 2, completedOnboardingStep: 9 }, {}],
  [
    "at the end",
    { currentOnboardingStep: 9, completedOnboardingStep: 8 },
    { completedOnboardingStep: 9, hasFinishOnboarding: true },
  ],
])("stores what is done: %s", (_, progress, change) => {
  expect(completeStep(progress)).toEqual(change);
});

test("ends once the last questions are answered, whatever step was stored", () => {
  expect(completeOnboarding({ currentOnboardingStep: 0 }, false)).toEqual({
    completedOnboardingStep: 9,
    hasFinishOnboarding: false,
  });
  expect(completeOnboarding({ currentOnboardingStep: 12 }, true)).toEqual({
    completedOnboardingStep: 12,
    hasFinishOnboarding: true,
  });
});
