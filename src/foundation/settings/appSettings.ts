import { DEFAULT_BIT_RATE, DEFAULT_CHUNK_DURATION, DEFAULT_SAMPLE_RATE } from "../appConstants";
import { TIME_UNITS } from "../configConstants";

export const SETTINGS_VERSION = 4;

/** What the phone remembers for the apps. Times are in milliseconds, also in "Seconds". */
export interface AppSettings {
  settingsVersion: number;
  /** How long history is kept: -1 for ever, 0 not at all. */
  historyDurationSeconds: number;
  enableBuiltInMic: boolean;
  /** How long the microphone stays open after a dictation: -1 for ever. */
  audioCloseDelaySeconds: number;
  /** How many clips may wait for the server's acknowledgement. */
  websocketMaxQueueSize: number;
  audioSampleRate: number;
  audioBitRate: number;
  /** Really in seconds. */
  audioChunkDuration: number;
  /** Opus in Ogg files, else WAV. */
  enableAudioChunkOpus: boolean;
  iosKeepActiveMode: "dynamicIsland" | "pictureInPicture";

  /** Shown, or never to be shown. */
  releaseNotesShownVersions?: Record<string, true>;
  currentOnboardingStep?: number;
  completedOnboardingStep?: number;
  hasFinishOnboarding?: boolean;
  /** Before an upgrade that asks for the onboarding again. */
  hasEverFinishOnboarding?: boolean;
  shouldShowUpgradeIntro?: boolean;
  hasAllowPrivate?: boolean;
  hasActiveKeyboard?: boolean;
  isRequestMicrophone?: boolean;
  isBlockedMicrophone?: boolean;
  isRequestNotification?: boolean;
  isBlockedNotification?: boolean;
  isRequestAddKeyboard?: boolean;
  isRequestFullAccess?: boolean;
  isRequestNetwork?: boolean;
  hasShowNotificationDot?: boolean;
  hasShowNotificationAlert?: boolean;
}

/** The server expects exactly this audio, whatever is stored. */
export const FIXED_AUDIO_SETTINGS = {
  audioSampleRate: DEFAULT_SAMPLE_RATE,
  audioBitRate: DEFAULT_BIT_RATE,
  audioChunkDuration: DEFAULT_CHUNK_DURATION,
  enableAudioChunkOpus: true,
};

export const DEFAULT_APP_SETTINGS: AppSettings = {
  settingsVersion: SETTINGS_VERSION,
  historyDurationSeconds: -1,
  enableBuiltInMic: true,
  audioCloseDelaySeconds: 12 * TIME_UNITS.HOUR,
  websocketMaxQueueSize: 10,
  iosKeepActiveMode: "dynamicIsland",
  ...FIXED_AUDIO_SETTINGS,
};

/** As older versions have stored them. */
export interface StoredAppSettings extends Partial<AppSettings> {
  /** Now `hasAllowPrivate`. */
  hasFinishPermission?: boolean;
  /** Now `iosKeepActiveMode`. */
  iosKeepTalvoranActiveMode?: AppSettings["iosKeepActiveMode"];
  rewriteOnboardingInputValue?: unknown;
}
