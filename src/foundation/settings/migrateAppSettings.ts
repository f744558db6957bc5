import { DEFAULT_BIT_RATE, DEFAULT_SAMPLE_RATE } from "../appConstants";
import { TIME_UNITS } from "../configConstants";
import type { StoredAppSettings } from "../native/stored/AppSettings";
import { SETTINGS_VERSION } from "./appSettings";

export const needsMigration = ({ settingsVersion = 0 }: StoredAppSettings): boolean =>
  settingsVersion < SETTINGS_VERSION;

/**
 * Converts settings from any older version to the current one. If several migration steps change
 * the same setting, the last one wins.
 */
export function migrateAppSettings(stored: StoredAppSettings): StoredAppSettings {
  const { iosKeepTalvoranActiveMode, ...oldSettings } = stored;
  if ("iosKeepTalvoranActiveMode" in stored)
    oldSettings.iosKeepActiveMode = iosKeepTalvoranActiveMode;

  const version = oldSettings.settingsVersion ?? 0;
  const changes: StoredAppSettings = {};
  if (version < 2) {
    changes.websocketMaxQueueSize = 10;
    changes.audioSampleRate = DEFAULT_SAMPLE_RATE;
    changes.audioBitRate = DEFAULT_BIT_RATE;
  }
  if (version === 1 && oldSettings.completedOnboardingStep === 4) {
    // The onboarding got a new step before its last one, so the old step 4 is now step 5.
    changes.completedOnboardingStep = 5;
    changes.hasFinishOnboarding = true;
  }
  if (version === 2 && oldSettings.audioCloseDelaySeconds !== 5 * TIME_UNITS.MINUTE) {
    changes.audioCloseDelaySeconds = 12 * TIME_UNITS.HOUR;
  }
  if (oldSettings.releaseNotesShownVersions?.["1.0.0"] !== true) {
    // Users who update from a version before 1.0 must go through the onboarding again.
    const hadFinishedOnboarding = oldSettings.hasFinishOnboarding === true;
    Object.assign(changes, {
      hasFinishPermission: undefined,
      rewriteOnboardingInputValue: undefined,
      completedOnboardingStep: undefined,
      currentOnboardingStep: undefined,
      hasFinishOnboarding: false,
      hasEverFinishOnboarding: hadFinishedOnboarding,
      shouldShowUpgradeIntro: hadFinishedOnboarding,
      hasAllowPrivate: hadFinishedOnboarding ? false : oldSettings.hasFinishPermission,
    } satisfies StoredAppSettings);
  }
  return { ...oldSettings, ...changes, settingsVersion: SETTINGS_VERSION };
}
