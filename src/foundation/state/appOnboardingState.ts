import { create } from "zustand";
import { type AppOnboardingState, PROGRESS_FLAGS } from "../native/stored/AppOnboardingState";
import { AppOnboardingStorage } from "./AppOnboardingStorage";
import { SharedRecord } from "./SharedRecord";

export const useAppOnboardingState = create<AppOnboardingState>()(() => ({}));

/** Until this app has read what people have done, none of them is taken for new. */
export const useIsProgressKnown = create<boolean>()(() => false);

const record = new SharedRecord(useAppOnboardingState, {
  key: "appOnboardingState",
  event: "onAppOnboardingStateUpdate",
  storage: new AppOnboardingStorage(),
  read: (stored) => stored ?? {},
  merge(stored, own, known) {
    // A member that was stored before and no longer is was removed by the other app.
    const unstored = Object.entries(own).filter(([member]) => !(member in (known ?? {})));
    return { ...Object.fromEntries(unstored), ...stored };
  },
});

export const appOnboardingStateActions = {
  async syncAppOnboardingState(): Promise<void> {
    await record.sync();
    useIsProgressKnown.setState(true, true);
  },
  updateAppOnboardingState: record.update,
  replaceAppOnboardingState: (state: AppOnboardingState) => record.update(() => state),
  /** Drops the step and whatever else belongs to an onboarding on screen. */
  keepOnboardingProgress: () =>
    record.update((state) =>
      Object.fromEntries(
        PROGRESS_FLAGS.filter((flag) => flag in state).map((flag) => [flag, state[flag]]),
      ),
    ),
  /** Drops everything but what is given. */
  resetAppOnboardingState: (kept: AppOnboardingState = {}) => record.update(() => ({ ...kept })),
};
