import { useEffect } from "react";
import { create } from "zustand";
import type { SharedLocalSettings } from "../native/stored/SharedLocalSettings";
import { fireAndForget } from "../tasks/fireAndForget";
import { SharedRecord } from "./SharedRecord";

const DEFAULT_SETTINGS: SharedLocalSettings = { enableInputMethodHaptics: false };

/** What people choose for this phone alone, and the keyboard obeys. Only the main app writes it. */
export const useSharedLocalSettingsState = create<SharedLocalSettings>()(() => DEFAULT_SETTINGS);

const record = new SharedRecord(useSharedLocalSettingsState, {
  key: "sharedLocalSettings",
  toState: (stored) => ({ ...DEFAULT_SETTINGS, ...stored }),
});

export const sharedLocalSettingsActions = {
  syncSharedLocalSettings: record.sync,
  /** A choice that could not be stored is taken back where it shows. */
  updateSharedLocalSettings: (change: Partial<SharedLocalSettings>) =>
    record.update(change).catch(async (error) => {
      await record.sync();
      throw error;
    }),
};

export function useInitSharedLocalSettings(): void {
  useEffect(() => fireAndForget(record.sync()), []);
}
