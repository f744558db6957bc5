import { create } from "zustand";
import type { ContextSnapshot } from "../host/contextSnapshot";

/** One edit that the keyboard made with dictated text. */
export interface ContextAction {
  /** "insert" put a dictation in at the caret, "replace" put a rewrite in place of a text. */
  type: "insert" | "replace";
  insertedText: string;
  /** Its `selectedText` is what the edit replaced. */
  beforeSnapshot: ContextSnapshot;
  /** Its `selectedText` is what the edit put in, though the host does not show it selected. */
  afterSnapshot: ContextSnapshot;
  timestamp: number;
}

export interface TrackedTranscriptState {
  /** Oldest first. */
  contextStack: readonly ContextAction[];
  /** The last action that is applied, -1 for none. Those above it can be redone. */
  currentIndex: number;
  /** While a step runs that takes long enough to show it. */
  isUndoing?: boolean;
  isRedoing?: boolean;
  isRewriting?: boolean;
}

export const getInitialState = (): TrackedTranscriptState => ({
  contextStack: [],
  currentIndex: -1,
});

/** What the keyboard has written with dictated text. The tracker service keeps it. */
export const useTrackedTranscriptState = create<TrackedTranscriptState>()(getInitialState);
