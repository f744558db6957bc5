import { beforeEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/TestPhone";

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it.each([
  ["displays no progress for the undo and redo of a short text", 99, "", false, false],
  ["displays the progress of the undo, but not of the redo, of a long text", 100, "", true, false],
  [
    "displays the progress of the redo, but not of the undo, if a short text has replaced a long text",
    99,
    "y".repeat(100),
    false,
    true,
  ],
])("%s", async (_, length, replacedText, isUndoing, isRedoing) => {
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
  // Simulate a double tap on the undo button.
  trackedTranscriptActions.undoTrackedTranscript();
  await advanceTime(0);
  expect(useTrackedTranscriptState.getState().isUndoing).toBe(isUndoing);
  await runTimersUntil(undo);
  const redo = trackedTranscriptActions.redoTrackedTranscript();
  expect(useTrackedTranscriptState.getState()).toMatchObject({ isUndoing: false, isRedoing });
  await runTimersUntil(redo);
  expect(useTrackedTranscriptState.getState()).toMatchObject({ isRedoing: false, currentIndex: 0 });
});
