import { create } from "zustand";
import type { AppDebugSettings } from "../native/stored/AppDebugSettings";
import { SharedRecord } from "./SharedRecord";

export const useAppDebugSettings = create<AppDebugSettings>()(() => ({}));

const record = new SharedRecord(useAppDebugSettings, {
  key: "appDebugSettings",
  toState: (stored) => stored ?? {},
});

export const appDebugSettingsActions = {
  syncAppDebugSettings: record.sync,
  updateAppDebugSettings: record.update,
};
