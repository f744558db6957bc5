import { create } from "zustand";
import type { ContextSnapshot } from "../host/contextSnapshot";

/** An edit in which the keyboard has inserted a transcript or a rewrite. */
export interface ContextAction {
  /** "insert" for a transcript at the caret, "replace" for a rewrite of existing text. */
  type: "insert" | "replace";
  insertedText: string;
  /** The field before the edit. Its `selectedText` is the text that was replaced. */
  beforeSnapshot: ContextSnapshot;
  /**
   * The field after the edit. Its `selectedText` is the inserted text, although that text isn't
   * really selected in the host app.
   */
  afterSnapshot: ContextSnapshot;
  timestamp: number;
}

export interface TrackedTranscriptState {
  /** The undo history, oldest action first. */
  contextStack: readonly ContextAction[];
  /**
   * Index of the last action that hasn't been undone, or -1 if there is none. The actions after it
   * can be redone.
   */
  currentIndex: number;
  /** True while the progress of an undo, redo or rewrite is displayed. */
  isUndoing?: boolean;
  isRedoing?: boolean;
  isRewriting?: boolean;
}

export const getInitialState = (): TrackedTranscriptState => ({
  contextStack: [],
  currentIndex: -1,
});

/** The undo history of dictated text. `transcriptTrackerService` manages it. */
export const useTrackedTranscriptState = create<TrackedTranscriptState>()(getInitialState);
