import { useEffect } from "react";
import { create } from "zustand";
import type { AppSettings } from "../native/stored/AppSettings";
import { appOnboardingStateActions } from "../state/appOnboardingState";
import { fireAndForget } from "../tasks/fireAndForget";
import { type AppSettingsChange, appSettingService } from "./appSettingService";
import { DEFAULT_APP_SETTINGS } from "./appSettings";

/** The settings, for the main app's screens. The keyboard calls `appSettingService` instead. */
export const useAppSettingsState = create<AppSettings>()(() => ({ ...DEFAULT_APP_SETTINGS }));

async function setStateFrom(settingsPromise: Promise<AppSettings>): Promise<AppSettings> {
  useAppSettingsState.setState(await settingsPromise, true);
  return settingsPromise;
}

export const appSettingsActions = {
  getAppSettings: () => setStateFrom(appSettingService.getAppSettings()),
  updateAppSettings: (change: AppSettingsChange) =>
    setStateFrom(appSettingService.updateAppSettings(change)),
  resetAppSettings: () => setStateFrom(appSettingService.resetAppSettings()),
};

export function useInitAppSettings(): void {
  useEffect(() => fireAndForget(initAppSettings()), []);
}

async function initAppSettings(): Promise<void> {
  const settings = await appSettingService.getAppSettings();
  useAppSettingsState.setState(settings);
  if ((settings.completedOnboardingStep ?? 0) > 0) return;
  // Restart the onboarding, but keep the progress of the keyboard's own guides.
  await appOnboardingStateActions.updateAppOnboardingState((onboardingState) => ({
    hasFinishKeyboardSwipeGuide: onboardingState.hasFinishKeyboardSwipeGuide,
    hasFinishKeyboardSettingsGuide: onboardingState.hasFinishKeyboardSettingsGuide,
  }));
}
