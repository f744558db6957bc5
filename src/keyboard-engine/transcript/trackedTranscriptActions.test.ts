import { beforeEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/TestPhone";

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it.each([
  ["a short text", 99, "", false, false],
  ["a long text, which takes nothing out when it comes back", 100, "", true, false],
  ["a short text over a long one", 99, "y".repeat(100), false, true],
])("shows that a step runs for %s", async (_, length, replacedText, isUndoing, isRedoing) => {
  const phone = new TestPhone();
  const { transcriptTrackerService, trackedTranscriptActions, useTrackedTranscriptState } =
    await phone.loadInApp("keyboard", async () => ({
      ...(await import("./trackedTranscriptActions")),
      ...(await import("./trackedTranscriptState")),
      ...(await import("./transcriptTrackerService")),
    }));
  phone.focusTextField(replacedText, 0, replacedText.length);
  await runTimersUntil(transcriptTrackerService.insertText("x".repeat(length)));
  const undo = trackedTranscriptActions.undoTrackedTranscript();
  // An impatient finger taps twice.
  trackedTranscriptActions.undoTrackedTranscript();
  await advanceTime(0);
  expect(useTrackedTranscriptState.getState().isUndoing).toBe(isUndoing);
  await runTimersUntil(undo);
  const redo = trackedTranscriptActions.redoTrackedTranscript();
  expect(useTrackedTranscriptState.getState()).toMatchObject({ isUndoing: false, isRedoing });
  await runTimersUntil(redo);
  expect(useTrackedTranscriptState.getState()).toMatchObject({ isRedoing: false, currentIndex: 0 });
});
