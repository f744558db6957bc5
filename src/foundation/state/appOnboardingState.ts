import { create } from "zustand";
import {
  type AppOnboardingState,
  ONBOARDING_PROGRESS_FLAGS,
} from "../native/stored/AppOnboardingState";
import { AppOnboardingStorage } from "./AppOnboardingStorage";
import { SharedRecord } from "./SharedRecord";

export const useAppOnboardingState = create<AppOnboardingState>()(() => ({}));

/** Until this app has read what people have done, none of them is taken for new. */
export const useIsOnboardingProgressLoaded = create<boolean>()(() => false);

const record = new SharedRecord(useAppOnboardingState, {
  key: "appOnboardingState",
  event: "onAppOnboardingStateUpdate",
  storage: new AppOnboardingStorage(),
  toState: (stored) => stored ?? {},
  merge(stored, currentState, lastSynced) {
    // A member that was stored before and no longer is was removed by the other app.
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
  /** Drops the step and whatever else belongs to an onboarding on screen. */
  keepOnlyOnboardingProgress: () =>
    record.update((state) =>
      Object.fromEntries(
        ONBOARDING_PROGRESS_FLAGS.filter((flag) => flag in state).map((flag) => [
          flag,
          state[flag],
        ]),
      ),
    ),
  /** Drops everything but what is given. */
  resetAppOnboardingState: (newState: AppOnboardingState = {}) =>
    record.update(() => ({ ...newState })),
};
