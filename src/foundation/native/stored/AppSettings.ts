/**
 * The settings and the onboarding progress that are stored on the device. Times are in
 * milliseconds, even if the name ends in "Seconds".
 */
export interface AppSettings {
  settingsVersion: number;
  /** How long dictations stay in the history: -1 means forever, 0 means not at all. */
  historyDurationSeconds: number;
  /** `historyDurationSeconds` of each user who has selected a duration, by user ID. */
  historyDurationByUser?: Record<string, number>;
  enableBuiltInMic: boolean;
  /** How long the microphone stays open after a dictation; -1 means forever. */
  audioCloseDelaySeconds: number;
  /** Maximum number of clips that the server hasn't acknowledged yet. */
  websocketMaxQueueSize: number;
  audioSampleRate: number;
  audioBitRate: number;
  /** In seconds, unlike the other times. */
  audioChunkDuration: number;
  /** Whether clips are Opus in Ogg files. If false, they are WAV files. */
  enableAudioChunkOpus: boolean;
  iosKeepActiveMode: "dynamicIsland" | "pictureInPicture";

  /** Versions whose release notes were displayed, or must never be displayed. */
  releaseNotesShownVersions?: Record<string, true>;
  currentOnboardingStep?: number;
  completedOnboardingStep?: number;
  hasFinishOnboarding?: boolean;
  /** Whether the user had finished the onboarding before an upgrade that restarts it. */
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

/** Settings as older versions of the app have stored them. */
export interface StoredAppSettings extends Partial<AppSettings> {
  /** Replaced by `hasAllowPrivate`. */
  hasFinishPermission?: boolean;
  /** Replaced by `iosKeepActiveMode`. */
  iosKeepTalvoranActiveMode?: AppSettings["iosKeepActiveMode"];
  rewriteOnboardingInputValue?: unknown;
}
