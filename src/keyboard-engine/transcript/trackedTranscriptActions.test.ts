import { beforeEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/TestPhone";

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it.each([
  ["shows no progress indicator when a short text is undone or redone", 99, "", false, false],
  [
    "shows a progress indicator when a long text is undone, but not when it is redone",
    100,
    "",
    true,
    false,
  ],
  [
    "shows a progress indicator for redo, but not for undo, if a short text has replaced a long one",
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
