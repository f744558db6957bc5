import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface AudioRecorderOptions {
  /**
   * Whether to prefer the device's own microphone to that of a headset. If false, Android chooses.
   */
  builtInMic: boolean;
  /** In bits. */
  sampleSize: number;
  /** In Hz. */
  sampleRate: number;
  /** In bits per second. */
  bitRate: number;
  /** Whether to write Opus in Ogg files. If false, the recorder writes WAV files. */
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
 * `startRecording` creates the folder `<documents>/audio/<name>`, with a name that is never used
 * again. The apps rely on the names of the files in it:
 *
 * - `record_audio.ogg`: the whole recording as Opus, mono, 16 kHz, constant bit rate
 * - `clips_ogg/`: the same recording in clips of `chunkDuration` seconds
 * - `record_audio.wav` and `clips_wav/`: used instead if `opusCompression` is false
 *
 * The result contains both paths, but only the file in the selected format exists.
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
  /** In seconds. Some devices return a string such as "2.5s". */
  audio_time: number | string;
  firstAudioFrameReceivedTime?: number;
  firstAudioFrameDurationMs?: number;
}

/**
 * A clip must be complete when it appears in its folder, because the app sends and deletes it as
 * soon as it is listed: write the clip elsewhere, then rename it. A clip must have more than 500
 * bytes, or the app never sends it. Since a last clip of 0.1 seconds would be smaller, add 512
 * bytes of padding to the `OpusTags` of each clip.
 */
export interface AudioClipFile {
  filePath: string;
  /** Starts at 1. */
  fileIndex: number;
  durationMs: number;
}

/**
 * When another app takes the microphone, the recorder finishes the recording and sends -20001,
 * "interruption_began", "idle". Until the microphone is free, `startService` and `startRecording`
 * return -10100. Then the recorder opens the microphone again, unless the app has called
 * `stopService`, and sends -20002, "interruption_ended", "active".
 */
export interface AudioExceptionEvent {
  params: {
    /**
     * -20001: another app has taken the microphone, -20002: it is free again, -20003: the audio
     * device has changed, -20004: a phone call or another change of the system has interrupted the
     * recording, -20008 and -20009: Android's audio service has failed.
     */
    code: number;
    /** "interruption_began", "interruption_ended" or another name that the device reports. */
    event: string;
    /** Whether the microphone is still open: "active" or "idle". */
    status: string;
    /** Set if the event has ended a recording. */
    data?: AudioRecordingStopResult;
  };
}

export interface AudioRecorderEvents {
  audio_exception: AudioExceptionEvent;
  /** Sent after 10 seconds of silence. */
  audio_silence_detected: Record<string, never>;
  /** Seven volume levels from 0 to 1, sent about ten times a second during a recording. */
  audio_ripples_data: { params: number[] };
}

/**
 * No function rejects, because failures are reported by a code:
 *
 * - -10001: the microphone can't be opened
 * - -10002: the microphone can't be closed
 * - -10003: a recording can't start
 * - -10004: `stopRecording` was called, but there is no recording
 * - -10005: a recording has failed
 * - -10100: another app uses the microphone
 *
 * On Android:
 *
 * - No foreground service is needed. A visible keyboard may record, and closes the microphone
 *   when it is hidden.
 * - Android has its own Opus encoder only from Android 10 on. Pack libopus for older versions.
 * - From Android 10 on, a recording continues with silence when another app takes the microphone.
 *   `AudioManager.AudioRecordingCallback` reports this by `isClientSilenced`.
 */
export interface QVAudioRecorderModuleSpec extends TurboModule {
  /** Opens the microphone and keeps it open until `stopService`. */
  startService(options: AudioRecorderOptions): Promise<NativeResult>;
  stopService(): Promise<NativeResult>;
  startRecording(options: AudioRecorderOptions): Promise<NativeResult<AudioRecordingStartResult>>;
  /** All files are complete when the promise resolves. The microphone stays open. */
  stopRecording(): Promise<NativeResult<AudioRecordingStopResult>>;
  /** Returns the finished clips of a clip folder, in any order. */
  getAudioClipFiles(clipsPath: string): Promise<NativeResult<AudioClipFile[]>>;
  startSilentDetection(): Promise<NativeResult>;
  stopSilentDetection(): Promise<NativeResult>;
  /** Shares the newest whole recording on the device, whichever user it belongs to. */
  shareAudioFile(): Promise<NativeResult>;
}

export const QVAudioRecorderModule =
  TurboModuleRegistry.getEnforcing<QVAudioRecorderModuleSpec>("QVAudioRecorderModule");
