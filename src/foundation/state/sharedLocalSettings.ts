import { useEffect } from "react";
import { create } from "zustand";
import type { SharedLocalSettings } from "../native/stored/SharedLocalSettings";
import { sharedStorageService } from "../storage/sharedStorageService";
import { TaskQueue } from "../tasks/TaskQueue";
import { applyChange, type Change } from "./SharedRecord";

const DEFAULTS: SharedLocalSettings = { enableInputMethodHaptics: false };

export const useSharedLocalSettings = create<SharedLocalSettings>()(() => DEFAULTS);
export const useSharedLocalSettingsState = useSharedLocalSettings;

const queue = new TaskQueue();

export function syncSharedLocalSettings(): Promise<SharedLocalSettings> {
  return queue.run(async () => {
    const stored = await sharedStorageService.getItem("sharedLocalSettings");
    useSharedLocalSettings.setState({ ...DEFAULTS, ...stored }, true);
    return useSharedLocalSettings.getState();
  });
}

/** The switch turns once the choice is stored. */
function updateSharedLocalSettings(
  change: Change<SharedLocalSettings>,
): Promise<SharedLocalSettings> {
  return queue.run(async () => {
    const next = applyChange(useSharedLocalSettings.getState(), change);
    await sharedStorageService.setItem("sharedLocalSettings", next);
    useSharedLocalSettings.setState(next, true);
    return next;
  });
}

export const sharedLocalSettingsActions = { syncSharedLocalSettings, updateSharedLocalSettings };

export function useInitSharedLocalSettings(): void {
  useEffect(() => {
    syncSharedLocalSettings().catch((error) => {
      console.error("useInitSharedLocalSettings: sync failed", error);
    });
  }, []);
}
