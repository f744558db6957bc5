import { create } from "zustand";
import { SharedRecord } from "./SharedRecord";

export interface MainAppState {
  /** When the main app wrote it. */
  timestamp: number;
  /** The main app's state as the phone reports it: "active", "background" … */
  status: string;
  isPIPActive: boolean;
}

/** Null while the main app is closed. Only the main app writes it. */
export const useMainAppState = create<MainAppState | null>()(() => null);

const record = new SharedRecord(useMainAppState, {
  key: "mainAppState",
  event: "onMainAppStateUpdate",
  read: (stored) => stored,
});

export const mainAppStateActions = {
  syncMainAppState: record.sync,
  updateMainAppState: record.update,
  replaceMainAppState: record.replace,
};

export const useMainAppStateActions = () => mainAppStateActions;
