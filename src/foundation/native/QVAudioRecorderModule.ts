import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface AudioRecorderOptions {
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

/** Both forms of the whole recording are named, and only the chosen one exists. */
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

export interface AudioClipFile {
  filePath: string;
  /** Counts from 1. */
  fileIndex: number;
  durationMs: number;
}

export interface AudioExceptionEvent {
  params: {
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
  audio_silence_detected: Record<string, never>;
  /** Levels from 0 to 1, about ten times a second while recording. */
  audio_ripples_data: { params: number[] };
}

/** No operation rejects: failures come as a code. */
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
