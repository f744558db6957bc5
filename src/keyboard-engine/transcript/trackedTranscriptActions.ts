import { type TrackedTranscriptState, useTrackedTranscriptState } from "./trackedTranscriptState";
import { transcriptTrackerService } from "./transcriptTrackerService";

/** From this length on a step back or forth takes long enough to show that it runs. */
const LONG_TEXT = 100;

/** A second tap during a long step must not end the sign of it. */
function isStepping(): boolean {
  const { isUndoing, isRedoing } = useTrackedTranscriptState.getState();
  return Boolean(isUndoing || isRedoing);
}

export const trackedTranscriptActions = {
  updateTrackedTranscript(patch: Partial<TrackedTranscriptState>): void {
    transcriptTrackerService.setState(patch);
  },

  resetTrackedTranscript(): void {
    transcriptTrackerService.resetState();
  },

  async undoTrackedTranscript(): Promise<void> {
    if (isStepping()) return;
    const deleted = transcriptTrackerService.getCurrentContextAction()?.insertedText ?? "";
    useTrackedTranscriptState.setState({ isUndoing: deleted.length >= LONG_TEXT });
    await transcriptTrackerService.performUndo();
    useTrackedTranscriptState.setState({ isUndoing: false });
  },

  async redoTrackedTranscript(): Promise<void> {
    if (isStepping()) return;
    const next = transcriptTrackerService.getNextContextAction();
    const deleted = next?.beforeSnapshot.selectedText ?? "";
    useTrackedTranscriptState.setState({ isRedoing: deleted.length >= LONG_TEXT });
    await transcriptTrackerService.performRedo();
    useTrackedTranscriptState.setState({ isRedoing: false });
  },
};
