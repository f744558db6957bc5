/**
 * The settings and the onboarding progress on this device. Durations are in milliseconds, even if
 * the name ends in "Seconds".
 */
export interface AppSettings {
  settingsVersion: number;
  /**
   * How long dictations are kept in the history. -1 means forever, and 0 means that none are saved.
   */
  historyDurationSeconds: number;
  /** The `historyDurationSeconds` that each user has selected, by user ID. */
  historyDurationByUser?: Record<string, number>;
  enableBuiltInMic: boolean;
  /** How long the microphone stays open after a dictation; -1 means forever. */
  audioCloseDelaySeconds: number;
  /** Maximum number of sent clips that the server hasn't acknowledged yet. */
  websocketMaxQueueSize: number;
  audioSampleRate: number;
  audioBitRate: number;
  /** Length of a clip in seconds (not milliseconds, unlike the other durations). */
  audioChunkDuration: number;
  /** Whether to record Opus in Ogg files. If false, the recorder creates WAV files. */
  enableAudioChunkOpus: boolean;
  iosKeepActiveMode: "dynamicIsland" | "pictureInPicture";

  /**
   * App versions whose release notes must not be shown, for example because the user has seen them.
   */
  releaseNotesShownVersions?: Record<string, true>;
  currentOnboardingStep?: number;
  completedOnboardingStep?: number;
  hasFinishOnboarding?: boolean;
  /** Whether the user had completed the onboarding before an app update restarted it. */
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

/** Stored settings, which may have been written by an older version of the app. */
export interface StoredAppSettings extends Partial<AppSettings> {
  /** Old name of `hasAllowPrivate`. */
  hasFinishPermission?: boolean;
  /** Old name of `iosKeepActiveMode`. */
  iosKeepTalvoranActiveMode?: AppSettings["iosKeepActiveMode"];
  rewriteOnboardingInputValue?: unknown;
}
