import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface AudioRecorderOptions {
  /** Prefers the phone's own microphone to a headset's. Otherwise Android chooses. */
  builtInMic: boolean;
  /** In bits. */
  sampleSize: number;
  /** In Hz. */
  sampleRate: number;
  /** In bits per second. */
  bitRate: number;
  /** Opus in Ogg when true, else WAV. */
  opusCompression: boolean;
  /** The length of a clip in seconds. */
  chunkDuration: number;
}

export interface AudioDeviceInfo {
  device_id: string;
  device_name: string;
  device_type: string;
}

/**
 * `startRecording` creates the folder `<documents>/audio/<name>`, with a name that is never used
 * again. The apps rely on the names in it:
 *
 * - `record_audio.ogg`: the whole recording as Opus, mono, 16 kHz, constant bit rate
 * - `clips_ogg/`: the same in clips of `chunkDuration` seconds
 * - `record_audio.wav` and `clips_wav/`: instead of these if `opusCompression` is false
 *
 * Both forms of the whole recording are named, and only the chosen one exists.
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
  /** In seconds; some phones write it as "2.5s". */
  audio_time: number | string;
  firstAudioFrameReceivedTime?: number;
  firstAudioFrameDurationMs?: number;
}

/**
 * A clip appears complete (write it elsewhere, then rename it): the app sends and deletes a clip as
 * soon as it is listed. It must have more than 500 bytes, or the app never sends it. A last clip of
 * 0.1 seconds has fewer: fill up each clip's `OpusTags` with 512 bytes.
 */
export interface AudioClipFile {
  filePath: string;
  /** Counts from 1. */
  fileIndex: number;
  durationMs: number;
}

/**
 * When another app takes the microphone, the recorder finishes the recording and sends -20001,
 * "interruption_began", "idle". Until the microphone is free, starts answer -10100. Then the
 * recorder opens it again, unless the app has called `stopService`, and sends -20002,
 * "interruption_ended", "active".
 */
export interface AudioExceptionEvent {
  params: {
    /**
     * -20001: another app has taken the microphone, -20002: it is free again, -20003: the audio
     * device has changed, -20004: a phone call or another change of the system has interrupted the
     * recording, -20008 and -20009: Android's audio service has failed.
     */
    code: number;
    /** "interruption_began", "interruption_ended" or another word of the phone. */
    event: string;
    /** Whether the microphone is still open: "active" or "idle". */
    status: string;
    /** Present when a recording ended with it. */
    data?: AudioRecordingStopResult;
  };
}

export interface AudioRecorderEvents {
  audio_exception: AudioExceptionEvent;
  /** After 10 seconds without a sound. */
  audio_silence_detected: Record<string, never>;
  /** Seven levels from 0 to 1, about ten times a second while recording. */
  audio_ripples_data: { params: number[] };
}

/**
 * No operation rejects: failures come as a code. -10001 and -10002: the microphone can't be opened,
 * can't be closed, -10003 and -10005: a recording can't start, has failed, -10004: `stopRecording`
 * finds nothing to stop, -10100: another app has the microphone.
 *
 * On Android:
 *
 * - No foreground service is needed. A visible keyboard may record, and closes the microphone when
 *   it is hidden.
 * - Android's own Opus encoder came with Android 10. Pack libopus for older versions.
 * - From Android 10 on, a recording goes on in silence when another app takes the microphone:
 *   `AudioManager.AudioRecordingCallback` tells it by `isClientSilenced`.
 */
export interface QVAudioRecorderModuleSpec extends TurboModule {
  /** Opens the microphone and keeps it open until `stopService`. */
  startService(options: AudioRecorderOptions): Promise<NativeResult>;
  stopService(): Promise<NativeResult>;
  startRecording(options: AudioRecorderOptions): Promise<NativeResult<AudioRecordingStartResult>>;
  /** Every file is complete when this answers. The microphone stays open. */
  stopRecording(): Promise<NativeResult<AudioRecordingStopResult>>;
  /** The finished clips of a clip folder, in any order. */
  getAudioClipFiles(clipsPath: string): Promise<NativeResult<AudioClipFile[]>>;
  startSilentDetection(): Promise<NativeResult>;
  stopSilentDetection(): Promise<NativeResult>;
  /** Shares the newest whole recording on the phone, whichever user it belongs to. */
  shareAudioFile(): Promise<NativeResult>;
}

export const QVAudioRecorderModule =
  TurboModuleRegistry.getEnforcing<QVAudioRecorderModuleSpec>("QVAudioRecorderModule");
