import { create } from "zustand";

export interface InputMethodComposition {
  preedit: string;
  cursorPosition: number;
  /** The part that is not converted yet; -1 when there is none. */
  selectionStart: number;
  selectionEnd: number;
}

export interface InputMethodCandidate {
  text: string;
  comment: string;
  /** In the engine's whole list; absent when only the server knows the word. */
  index?: number;
  source?: "server";
  /** What the server offers once this one is chosen. */
  followUps?: string[];
  code?: string;
}

/** What is being composed. */
export interface InputMethodEngineState {
  /** The keys of the page in view do what they should. */
  isReady: boolean;
  isComposing: boolean;
  /** As typed. */
  input: string;
  composition: InputMethodComposition;
  /** The engine's and the server's, as they are shown. */
  candidates: InputMethodCandidate[];
  highlightedIndex: number;
  /** Syllables to choose from on the nine keys, divided by "|". */
  composerSplits: string;
  composerConfirmed: string;
  pageNo: number;
  isLastPage: boolean;
}

export const EMPTY_COMPOSITION: InputMethodComposition = {
  preedit: "",
  cursorPosition: 0,
  selectionStart: -1,
  selectionEnd: -1,
};

export const NOTHING_COMPOSED: Omit<InputMethodEngineState, "isReady"> = {
  isComposing: false,
  input: "",
  composition: EMPTY_COMPOSITION,
  candidates: [],
  highlightedIndex: 0,
  composerSplits: "",
  composerConfirmed: "",
  pageNo: 0,
  isLastPage: false,
};

/** Written by the engine service alone. */
export const useInputMethodEngineState = create<InputMethodEngineState>()(() => ({
  isReady: false,
  ...NOTHING_COMPOSED,
}));
