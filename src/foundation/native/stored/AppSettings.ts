/** What the phone remembers for the apps. Times are in milliseconds, also in "Seconds". */
export interface AppSettings {
  settingsVersion: number;
  /** How long history is kept: -1 for ever, 0 not at all. */
  historyDurationSeconds: number;
  /** The same for each person who has chosen, by user id. */
  historyDurationByUser?: Record<string, number>;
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

/** As older versions have stored them. */
export interface StoredAppSettings extends Partial<AppSettings> {
  /** Now `hasAllowPrivate`. */
  hasFinishPermission?: boolean;
  /** Now `iosKeepActiveMode`. */
  iosKeepTalvoranActiveMode?: AppSettings["iosKeepActiveMode"];
  rewriteOnboardingInputValue?: unknown;
}
