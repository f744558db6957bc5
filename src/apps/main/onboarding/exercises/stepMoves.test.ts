import { expect, test } from "vitest";
import { completeOnboarding, completeStep, stepBack, stepOn } from "./stepMoves";

/** What somebody may have completed before. */
const COMPLETED = [undefined, 1, 2, 3, 4, 5, 6, 7, 8, 9, 12];

test.each([
  // The steps 3 to 5 are left out of the way, and somebody can still stand there.
  { stored: undefined, back: undefined, on: 2, done: [1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 12] },
  { stored: 1, back: 1, on: 2, done: [1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 12] },
  { stored: 2, back: 1, on: 6, done: [2, 2, 2, 3, 4, 5, 6, 7, 8, 9, 12] },
  { stored: 3, back: 2, on: 6, done: [3, 3, 3, 3, 4, 5, 6, 7, 8, 9, 12] },
  { stored: 4, back: 2, on: 6, done: [4, 4, 4, 4, 4, 5, 6, 7, 8, 9, 12] },
  { stored: 5, back: 2, on: 6, done: [5, 5, 5, 5, 5, 5, 6, 7, 8, 9, 12] },
  { stored: 6, back: 2, on: 7, done: [6, 6, 6, 6, 6, 6, 6, 7, 8, 9, 12] },
  { stored: 7, back: 6, on: 8, done: [7, 7, 7, 7, 7, 7, 7, 7, 8, 9, 12] },
  { stored: 8, back: 7, on: 9, done: [8, 8, 8, 8, 8, 8, 8, 8, 8, 9, 12] },
  { stored: 9, back: 8, on: 9, done: [9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 12] },
  // Nobody knows this one: it looks like the last.
  { stored: 11, back: 9, on: 11, done: [11, 11, 11, 11, 11, 11, 11, 11, 11, 11, 12] },
])("from step $stored", ({ stored, back, on, done }) => {
  COMPLETED.forEach((completed, column) => {
    const before = { currentOnboardingStep: stored, completedOnboardingStep: completed };
    const after = (step?: number, completedAfter = completed) => ({
      currentOnboardingStep: step,
      completedOnboardingStep: completedAfter,
    });
    const isMoved = on !== stored;
    expect({ ...before, ...stepBack(before) }).toEqual(after(back));
    expect({ ...before, ...stepOn(before) }).toMatchObject(
      after(on, isMoved ? done[column] : completed),
    );
    expect({ ...before, ...completeStep(before) }).toMatchObject(after(stored, done[column]));
    for (const hasFinishOnboarding of [false, true]) {
      expect({ ...before, ...completeOnboarding(before, hasFinishOnboarding) }).toEqual({
        ...after(stored, Math.max(done[column] ?? 0, 9)),
        hasFinishOnboarding,
      });
    }
  });
});

test("only the answers to the last questions finish it", () => {
  expect(completeStep({ currentOnboardingStep: 8, hasFinishOnboarding: true })).toEqual({
    completedOnboardingStep: 8,
    hasFinishOnboarding: false,
  });
});
