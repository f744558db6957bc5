import { create } from "zustand";

export interface InputMethodCandidate {
  text: string;
  comment: string;
}

/** What is being composed, for the screens. */
export interface InputMethodEngineState {
  isComposing: boolean;
  composition: { preedit: string };
  candidates: InputMethodCandidate[];
}

export const useInputMethodEngineState = create<InputMethodEngineState>()(() => ({
  isComposing: false,
  composition: { preedit: "" },
  candidates: [],
}));
