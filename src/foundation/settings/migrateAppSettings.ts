import { DEFAULT_BIT_RATE, DEFAULT_SAMPLE_RATE } from "../appConstants";
import { TIME_UNITS } from "../configConstants";
import type { StoredAppSettings } from "../native/stored/AppSettings";
import { SETTINGS_VERSION } from "./appSettings";

export const needsMigration = ({ settingsVersion = 0 }: StoredAppSettings): boolean =>
  settingsVersion < SETTINGS_VERSION;

/** Brings a record of any older version to the present one. Later steps win. */
export function migrateAppSettings(stored: StoredAppSettings): StoredAppSettings {
  const { iosKeepTalvoranActiveMode, ...old } = stored;
  if ("iosKeepTalvoranActiveMode" in stored) old.iosKeepActiveMode = iosKeepTalvoranActiveMode;

  const version = old.settingsVersion ?? 0;
  const change: StoredAppSettings = {};
  if (version < 2) {
    change.websocketMaxQueueSize = 10;
    change.audioSampleRate = DEFAULT_SAMPLE_RATE;
    change.audioBitRate = DEFAULT_BIT_RATE;
  }
  if (version === 1 && old.completedOnboardingStep === 4) {
    // A step was added before the last one.
    change.completedOnboardingStep = 5;
    change.hasFinishOnboarding = true;
  }
  if (version === 2 && old.audioCloseDelaySeconds !== 5 * TIME_UNITS.MINUTE) {
    change.audioCloseDelaySeconds = 12 * TIME_UNITS.HOUR;
  }
  if (old.releaseNotesShownVersions?.["1.0.0"] !== true) {
    // Version 1.0 was a new start: everyone walks through the onboarding once more.
    const hadFinished = old.hasFinishOnboarding === true;
    Object.assign(change, {
      hasFinishPermission: undefined,
      rewriteOnboardingInputValue: undefined,
      completedOnboardingStep: undefined,
      currentOnboardingStep: undefined,
      hasFinishOnboarding: false,
      hasEverFinishOnboarding: hadFinished,
      shouldShowUpgradeIntro: hadFinished,
      hasAllowPrivate: hadFinished ? false : old.hasFinishPermission,
    } satisfies StoredAppSettings);
  }
  return { ...old, ...change, settingsVersion: SETTINGS_VERSION };
}
