import { DEFAULT_BIT_RATE, DEFAULT_SAMPLE_RATE } from "../appConstants";
import { TIME_UNITS } from "../configConstants";
import type { StoredAppSettings } from "../native/stored/AppSettings";
import { SETTINGS_VERSION } from "./appSettings";

export const needsMigration = ({ settingsVersion = 0 }: StoredAppSettings): boolean =>
  settingsVersion < SETTINGS_VERSION;

/**
 * Converts the settings of any older version to the current one. If two steps change the same
 * setting, the later step applies.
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
    // The onboarding has a new step before the last one.
    changes.completedOnboardingStep = 5;
    changes.hasFinishOnboarding = true;
  }
  if (version === 2 && oldSettings.audioCloseDelaySeconds !== 5 * TIME_UNITS.MINUTE) {
    changes.audioCloseDelaySeconds = 12 * TIME_UNITS.HOUR;
  }
  if (oldSettings.releaseNotesShownVersions?.["1.0.0"] !== true) {
    // Since version 1.0, users of older versions have to go through the onboarding again.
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
