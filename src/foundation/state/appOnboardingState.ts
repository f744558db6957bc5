import { create } from "zustand";
import { type AppOnboardingState, PROGRESS_FLAGS } from "../native/stored/AppOnboardingState";
import { SharedRecord } from "./SharedRecord";

export const useAppOnboardingState = create<AppOnboardingState>()(() => ({}));

/** Until this app has read what people have done, none of them is taken for new. */
export const useIsProgressKnown = create<boolean>()(() => false);

const record = new SharedRecord(useAppOnboardingState, {
  key: "appOnboardingState",
  event: "onAppOnboardingStateUpdate",
  read: (stored) => stored ?? {},
  // Both apps set flags, and the main app never hears of the keyboard's.
  merge: (stored, own) => ({ ...own, ...stored }),
});

export const appOnboardingStateActions = {
  async syncAppOnboardingState(): Promise<void> {
    await record.sync();
    useIsProgressKnown.setState(true, true);
  },
  updateAppOnboardingState: record.update,
  replaceAppOnboardingState: record.replace,
  /** Drops the step and whatever else belongs to an onboarding on screen. */
  keepOnboardingProgress: () =>
    record.update((state) =>
      Object.fromEntries(
        PROGRESS_FLAGS.filter((flag) => flag in state).map((flag) => [flag, state[flag]]),
      ),
    ),
  /** Drops everything but what is given. */
  resetAppOnboardingState: (kept: AppOnboardingState = {}) => record.replace({ ...kept }),
};
