import { create } from "zustand";
import type { NativeComposition, NativeKeyResult } from "../../foundation/native/RimeEngineModule";

export type InputMethodComposition = NativeComposition;

export interface InputMethodCandidate {
  text: string;
  comment: string;
  /** In the engine's whole list; absent when only the server knows the word. */
  index?: number;
  source?: "server";
  /** What the server offers once this one is chosen. */
  followUps?: string[];
}

/** What is being composed: the engine's last answer, with the server's words. */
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

/** Written by the engine service alone. */
export const useInputMethodEngineState = create<InputMethodEngineState>()(() => EMPTY_ENGINE_STATE);
