import { create } from "zustand";
import type { MainAppState } from "../native/stored/MainAppState";
import { SharedRecord } from "./SharedRecord";

/** The main app's state, or null while the main app is closed. Only the main app changes it. */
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
