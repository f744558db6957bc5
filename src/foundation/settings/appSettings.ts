import { DEFAULT_BIT_RATE, DEFAULT_CHUNK_DURATION, DEFAULT_SAMPLE_RATE } from "../appConstants";
import { TIME_UNITS } from "../configConstants";
import type { AppSettings } from "../native/stored/AppSettings";

export const SETTINGS_VERSION = 4;

/** The only audio format that the server accepts. Overrides the stored audio settings. */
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
