import { create } from "zustand";
import type { MainAppState } from "../native/stored/MainAppState";
import { SharedRecord } from "./SharedRecord";

/**
 * The main app's last known state, or null after it was closed. If Android ends the main app's
 * process, the old state remains. Only the main app changes the state.
 */
export const useMainAppState = create<MainAppState | null>()(() => null);

const record = new SharedRecord(useMainAppState, {
  key: "mainAppState",
  event: "onMainAppStateUpdate",
  toState: (stored) => stored,
});

export const mainAppStateActions = {
  syncMainAppState: record.sync,
  updateMainAppState: record.update,
  replaceMainAppState: record.replace,
};
