import { create } from "zustand";
import {
  type AppOnboardingState,
  ONBOARDING_PROGRESS_FLAGS,
} from "../native/stored/AppOnboardingState";
import { AppOnboardingStorage } from "./AppOnboardingStorage";
import { SharedRecord } from "./SharedRecord";

export const useAppOnboardingState = create<AppOnboardingState>()(() => ({}));

/** Whether this app has loaded the user's onboarding progress. Until then, it shows no guides. */
export const useIsOnboardingProgressLoaded = create<boolean>()(() => false);

const record = new SharedRecord(useAppOnboardingState, {
  key: "appOnboardingState",
  event: "onAppOnboardingStateUpdate",
  storage: new AppOnboardingStorage(),
  toState: (stored) => stored ?? {},
  merge(stored, currentState, lastSynced) {
    // If a member was in the stored record at the last sync but is missing now, the other app has
    // removed it. So only keep members that were never synced.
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
  /** Removes everything that is needed only during the onboarding, such as the current step. */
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
