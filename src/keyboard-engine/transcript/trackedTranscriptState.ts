import { create } from "zustand";
import type { ContextSnapshot } from "../host/contextSnapshot";

/** An edit with which the keyboard has inserted dictated text. */
export interface ContextAction {
  /** "insert" for a dictation at the caret, "replace" for a rewrite that has replaced a text. */
  type: "insert" | "replace";
  insertedText: string;
  /** The field before the edit. Its `selectedText` is what the edit has replaced. */
  beforeSnapshot: ContextSnapshot;
  /**
   * The field after the edit. Its `selectedText` is what the edit has inserted, although the host
   * app doesn't select it.
   */
  afterSnapshot: ContextSnapshot;
  timestamp: number;
}

export interface TrackedTranscriptState {
  /** The oldest action first. */
  contextStack: readonly ContextAction[];
  /** Index of the last action that is applied, or -1. The actions after it can be redone. */
  currentIndex: number;
  /**
   * True while an undo, redo or rewrite is running that takes long enough to display its progress.
   */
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
