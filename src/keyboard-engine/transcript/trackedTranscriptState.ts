import { create } from "zustand";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { getContextSnapshot } from "../host/contextSnapshot";
import {
  type PendingSnapshotResult,
  type TrackedTranscriptState,
  transcriptTrackerService,
} from "./transcriptTrackerService";

/** From this length on a step back or forth takes long enough to show that it runs. */
const LONG_TEXT = 100;

/** The tracker's state for the screens. */
export const useTrackedTranscriptState = create<TrackedTranscriptState>()(() =>
  transcriptTrackerService.getState(),
);

/** Keeps the store's own flags unless they are given. */
export function showTrackedTranscript(
  state: TrackedTranscriptState,
  flags: Pick<TrackedTranscriptState, "isUndoing" | "isRedoing"> = {},
): void {
  // Named here, since the tracker leaves out what it no longer has.
  useTrackedTranscriptState.setState({ pendingSnapshot: undefined, ...state, ...flags });
}

/** A second tap during a long step must not end the sign of it. */
function isStepping(): boolean {
  const { isUndoing, isRedoing } = useTrackedTranscriptState.getState();
  return Boolean(isUndoing || isRedoing);
}

export const trackedTranscriptActions = {
  updateTrackedTranscript(patch: Partial<TrackedTranscriptState>): void {
    showTrackedTranscript(transcriptTrackerService.setState(patch));
  },

  resetTrackedTranscript(): void {
    useTrackedTranscriptState.setState(transcriptTrackerService.resetState(), true);
  },

  async undoTrackedTranscript(): Promise<void> {
    if (isStepping()) return;
    const deleted = transcriptTrackerService.getCurrentContextAction()?.insertedText ?? "";
    useTrackedTranscriptState.setState({ isUndoing: deleted.length >= LONG_TEXT });
    showTrackedTranscript(await transcriptTrackerService.performUndo(), { isUndoing: false });
  },

  async redoTrackedTranscript(): Promise<void> {
    if (isStepping()) return;
    const next = transcriptTrackerService.getNextContextAction();
    const deleted = next?.beforeSnapshot.selectedText ?? "";
    useTrackedTranscriptState.setState({ isRedoing: deleted.length >= LONG_TEXT });
    showTrackedTranscript(await transcriptTrackerService.performRedo(), { isRedoing: false });
  },

  /** Notes the field into which a dictation that now begins will write. */
  async updatePendingSnapshot(
    context: KeyboardInputContext,
    enableCaptureSelectedText = false,
  ): Promise<PendingSnapshotResult> {
    const result = await transcriptTrackerService.parsePendingSnapshot(
      getContextSnapshot(context),
      { enableCaptureSelectedText },
    );
    trackedTranscriptActions.updateTrackedTranscript({ pendingSnapshot: result.contextSnapshot });
    return result;
  },
};
