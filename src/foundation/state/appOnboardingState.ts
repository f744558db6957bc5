import { create } from "zustand";
import {
  type AppOnboardingState,
  ONBOARDING_PROGRESS_FLAGS,
} from "../native/stored/AppOnboardingState";
import { AppOnboardingStorage } from "./AppOnboardingStorage";
import { SharedRecord } from "./SharedRecord";

export const useAppOnboardingState = create<AppOnboardingState>()(() => ({}));

/** Whether this app has read what the user has already learned. Until then, it shows no guides. */
export const useIsOnboardingProgressLoaded = create<boolean>()(() => false);

const record = new SharedRecord(useAppOnboardingState, {
  key: "appOnboardingState",
  event: "onAppOnboardingStateUpdate",
  storage: new AppOnboardingStorage(),
  toState: (stored) => stored ?? {},
  merge(stored, currentState, lastSynced) {
    // A member that was stored at the last read or write, but is no longer stored, has been removed
    // by the other app.
    const unsyncedMembers = Object.entries(currentState).filter(
      ([key]) => !(key in (lastSynced ?? {})),
    );
    return { ...Object.fromEntries(unsyncedMembers), ...stored };
  },
});

export const appOnboardingStateActions = {
  async syncAppOnboardingState(): Promise<void> {
    await record.sync();
    useIsOnboardingProgressLoaded.setState(true, true);
  },
  updateAppOnboardingState: record.update,
  replaceAppOnboardingState: (state: AppOnboardingState) => record.update(() => state),
  /** Removes the current step and all other members that are needed only during the onboarding. */
  keepOnlyOnboardingProgress: () =>
    record.update((state) =>
      Object.fromEntries(
        ONBOARDING_PROGRESS_FLAGS.filter((flag) => flag in state).map((flag) => [
          flag,
          state[flag],
        ]),
      ),
    ),
  /** Replaces the whole state. */
  resetAppOnboardingState: (newState: AppOnboardingState = {}) =>
    record.update(() => ({ ...newState })),
};
