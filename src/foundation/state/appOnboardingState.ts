import { create } from "zustand";
import { SharedRecord } from "./SharedRecord";

/** How far the person has come in learning the keyboard. A missing flag counts as false. */
export interface AppOnboardingProgress {
  hasStartDictation?: boolean;
  hasStartTranslation?: boolean;
  hasStartEditDictation?: boolean;
  hasStartEditSelected?: boolean;
  hasFinishDictation?: boolean;
  hasFinishEditDictation?: boolean;
  hasFinishEditSelected?: boolean;
  hasFinishTranslation?: boolean;
  hasFinishKeyboardSwipeGuide?: boolean;
  hasFinishKeyboardSettingsGuide?: boolean;
}

export interface AppOnboardingState extends AppOnboardingProgress {
  /** Only while the main app shows its onboarding. */
  currentOnboardingStep?: number;
}

export const useAppOnboardingState = create<AppOnboardingState>()(() => ({}));

const record = new SharedRecord(useAppOnboardingState, {
  key: "appOnboardingState",
  event: "onAppOnboardingStateUpdate",
  read: (stored) => stored ?? {},
  // Both apps set flags, and the main app never hears of the keyboard's.
  merge: (stored, own) => ({ ...own, ...stored }),
});

export const appOnboardingStateActions = {
  syncAppOnboardingState: record.sync,
  updateAppOnboardingState: record.update,
  replaceAppOnboardingState: record.replace,
  /** Drops everything but what is given. */
  resetAppOnboardingState: (kept: AppOnboardingState = {}) => record.replace({ ...kept }),
};

export const useAppOnboardingStateActions = () => appOnboardingStateActions;
