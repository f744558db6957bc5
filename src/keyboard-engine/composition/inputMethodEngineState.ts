import { create } from "zustand";
import type { NativeComposition, NativeKeyResult } from "../../foundation/native/RimeEngineModule";

export type InputMethodComposition = NativeComposition;

export interface InputMethodCandidate {
  text: string;
  comment: string;
  /**
   * Index in the engine's full candidate list. Undefined if only the server has suggested this
   * word.
   */
  index?: number;
  source?: "server";
  /** Words to suggest after the user has selected this candidate. */
  followUps?: string[];
}

/** The current composition: the engine's last result, merged with the server's suggestions. */
export interface InputMethodEngineState
  extends Omit<NativeKeyResult, "commit" | "consumed" | "composition" | "candidates"> {
  composition: InputMethodComposition;
  candidates: InputMethodCandidate[];
}

export const EMPTY_COMPOSITION: InputMethodComposition = {
  preedit: "",
  cursorPosition: 0,
  selectionStart: -1,
  selectionEnd: -1,
};

export const EMPTY_ENGINE_STATE: InputMethodEngineState = {
  isComposing: false,
  input: "",
  composition: EMPTY_COMPOSITION,
  candidates: [],
  highlightedIndex: 0,
  composerSplits: "",
  composerConfirmed: "",
  pageNo: 0,
  isLastPage: true,
};

/**
 * The current composition and its candidates. Only `inputMethodEngineService` may change this
 * state.
 */
export const useInputMethodEngineState = create<InputMethodEngineState>()(() => EMPTY_ENGINE_STATE);
