import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface AudioRecorderOptions {
  /**
   * Whether to prefer the device's built-in microphone over that of a headset. If false, Android
   * chooses.
   */
  builtInMic: boolean;
  /** Bits per sample. */
  sampleSize: number;
  /** Sample rate in Hz. */
  sampleRate: number;
  /** Bits per second. */
  bitRate: number;
  /** Whether to record Opus in Ogg files. If false, the recorder creates WAV files. */
  opusCompression: boolean;
  /** Length of a clip in seconds. */
  chunkDuration: number;
}

export interface AudioDeviceInfo {
  device_id: string;
  device_name: string;
  device_type: string;
}

/**
 * `startRecording` creates the folder `<documents>/audio/<name>` with a unique name. The apps
 * depend on these file names inside the folder:
 *
 * - `record_audio.ogg`: the complete recording as Opus, mono, 16 kHz, constant bit rate
 * - `clips_ogg/`: the same recording, split into clips of `chunkDuration` seconds
 * - `record_audio.wav` and `clips_wav/`: the same in WAV format, if `opusCompression` is false
 *
 * The result always contains both paths, but only the file in the selected format exists.
 */
export interface AudioRecordingFiles {
  oggFilePath: string;
  wavFilePath: string;
}

export interface AudioRecordingStartResult extends AudioRecordingFiles, Partial<AudioDeviceInfo> {
  input_device?: AudioDeviceInfo;
  output_device?: AudioDeviceInfo;
  timestamp: number;
  oggClipsPath: string;
  wavClipsPath: string;
}

export interface AudioRecordingStopResult extends AudioRecordingFiles {
  timestamp: number;
  /** Length of the recording in seconds. Some devices return a string such as "2.5s". */
  audio_time: number | string;
  firstAudioFrameReceivedTime?: number;
  firstAudioFrameDurationMs?: number;
}

/**
 * The app sends and deletes each clip as soon as it appears in the clip folder. So write a clip to
 * another folder first, and move it when it is complete.
 *
 * The app ignores clips of 500 bytes or less. A last clip of 0.1 seconds would be smaller than
 * that, so add 512 bytes of padding to the `OpusTags` of each clip.
 */
export interface AudioClipFile {
  filePath: string;
  /** Clips are numbered from 1. */
  fileIndex: number;
  durationMs: number;
}

/**
 * Reports an interruption of the recorder. When another app takes the microphone, finish the
 * recording and send code -20001, event "interruption_began" and status "idle". While that app uses
 * the microphone, `startService` and `startRecording` return -10100.
 *
 * When the microphone is free again, reopen it and send code -20002, event "interruption_ended" and
 * status "active". Don't do this if the app has called `stopService` in the meantime.
 */
export interface AudioExceptionEvent {
  params: {
    /**
     * - -20001: another app has taken the microphone
     * - -20002: the microphone is free again
     * - -20003: the audio device has changed
     * - -20004: a phone call or another system event has interrupted the recording
     * - -20008, -20009: Android's audio service has failed
     */
    code: number;
    /** "interruption_began", "interruption_ended" or another event name that the device reports. */
    event: string;
    /** "active" if the microphone is still open, otherwise "idle". */
    status: string;
    /** The finished recording. Set only if the event has ended one. */
    data?: AudioRecordingStopResult;
  };
}

export interface AudioRecorderEvents {
  audio_exception: AudioExceptionEvent;
  /** Sent after 10 seconds of silence, but only after a call of `startSilentDetection`. */
  audio_silence_detected: Record<string, never>;
  /** Seven volume levels from 0 to 1, sent about ten times per second during a recording. */
  audio_ripples_data: { params: number[] };
}

/**
 * Records audio. Functions never reject. They return one of these codes if they fail:
 *
 * - -10001: the microphone can't be opened
 * - -10002: the microphone can't be closed
 * - -10003: a recording can't start
 * - -10004: `stopRecording` was called, but there is no recording
 * - -10005: a recording has failed
 * - -10100: another app or a phone call uses the microphone
 *
 * On Android:
 *
 * - No foreground service is needed, because the keyboard records only while it is visible.
 * - Android has an Opus encoder only from Android 10 on. Bundle libopus for older versions.
 * - From Android 10 on, a recording isn't stopped when another app takes the microphone, but
 *   contains only silence from then on. `AudioManager.AudioRecordingCallback` reports this through
 *   `isClientSilenced`.
 */
export interface QVAudioRecorderModuleSpec extends TurboModule {
  /** Opens the microphone and keeps it open until `stopService` is called. */
  startService(options: AudioRecorderOptions): Promise<NativeResult>;
  stopService(): Promise<NativeResult>;
  startRecording(options: AudioRecorderOptions): Promise<NativeResult<AudioRecordingStartResult>>;
  /** Resolves when all files have been written. The microphone stays open. */
  stopRecording(): Promise<NativeResult<AudioRecordingStopResult>>;
  /** Returns the finished clips in a clip folder, in any order. */
  getAudioClipFiles(clipsPath: string): Promise<NativeResult<AudioClipFile[]>>;
  startSilentDetection(): Promise<NativeResult>;
  stopSilentDetection(): Promise<NativeResult>;
  /**
   * Opens the share dialog for the latest complete recording on the device, even if it belongs to
   * another user.
   */
  shareAudioFile(): Promise<NativeResult>;
}

export const QVAudioRecorderModule =
  TurboModuleRegistry.getEnforcing<QVAudioRecorderModuleSpec>("QVAudioRecorderModule");
