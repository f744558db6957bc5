import { create } from "zustand";
import { SharedRecord } from "./SharedRecord";

/** Switches of the main app's staff page; the keyboard reads them when it shows. */
export interface AppDebugSettings {
  showMemoryHUD?: boolean;
  /** Marks the candidates that come from the server. */
  showCandidateSourceIndicator?: boolean;
}

export const useAppDebugSettings = create<AppDebugSettings>()(() => ({}));

const record = new SharedRecord(useAppDebugSettings, {
  key: "appDebugSettings",
  read: (stored) => stored ?? {},
});

export const appDebugSettingsActions = {
  syncAppDebugSettings: record.sync,
  updateAppDebugSettings: record.update,
};

export const useAppDebugSettingsActions = () => appDebugSettingsActions;
