import { type TrackedTranscriptState, useTrackedTranscriptState } from "./trackedTranscriptState";
import { transcriptTrackerService } from "./transcriptTrackerService";

/** An undo or redo shows its progress only if it deletes at least this many characters. */
const MIN_LENGTH_TO_SHOW_PROGRESS = 100;

/**
 * Returns whether the progress of an undo or redo is displayed. Another undo or redo must not start
 * then, because it would hide that progress.
 */
function isUndoOrRedoRunning(): boolean {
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
    if (isUndoOrRedoRunning()) return;
    const deletedText = transcriptTrackerService.getCurrentContextAction()?.insertedText ?? "";
    useTrackedTranscriptState.setState({
      isUndoing: deletedText.length >= MIN_LENGTH_TO_SHOW_PROGRESS,
    });
    await transcriptTrackerService.performUndo();
    useTrackedTranscriptState.setState({ isUndoing: false });
  },

  async redoTrackedTranscript(): Promise<void> {
    if (isUndoOrRedoRunning()) return;
    const nextAction = transcriptTrackerService.getNextContextAction();
    const deletedText = nextAction?.beforeSnapshot.selectedText ?? "";
    useTrackedTranscriptState.setState({
      isRedoing: deletedText.length >= MIN_LENGTH_TO_SHOW_PROGRESS,
    });
    await transcriptTrackerService.performRedo();
    useTrackedTranscriptState.setState({ isRedoing: false });
  },
};
