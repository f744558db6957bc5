import { useEffect } from "react";
import { create } from "zustand";
import type { SharedLocalSettings } from "../native/stored/SharedLocalSettings";
import { fireAndForget } from "../tasks/fireAndForget";
import { SharedRecord } from "./SharedRecord";

const DEFAULT_SETTINGS: SharedLocalSettings = { enableInputMethodHaptics: false };

/** Keyboard settings for this device. Only the main app changes them. */
export const useSharedLocalSettingsState = create<SharedLocalSettings>()(() => DEFAULT_SETTINGS);

const record = new SharedRecord(useSharedLocalSettingsState, {
  key: "sharedLocalSettings",
  toState: (stored) => ({ ...DEFAULT_SETTINGS, ...stored }),
});

export const sharedLocalSettingsActions = {
  syncSharedLocalSettings: record.sync,
  /** Saves settings. If that fails, resets the displayed settings to the stored ones. */
  updateSharedLocalSettings: (change: Partial<SharedLocalSettings>) =>
    record.update(change).catch(async (error) => {
      await record.sync();
      throw error;
    }),
};

export function useInitSharedLocalSettings(): void {
  useEffect(() => fireAndForget(record.sync()), []);
}
