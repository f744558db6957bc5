import type { AudioContextRecord } from "./audioContextRecord";

/**
 * The audio format of a recording. It is also stored in the history, in case the recording is
 * uploaded again.
 */
export interface StartAudioMetadata {
  audio_duration: number;
  audio_bitrate: number;
  audio_channels: number;
  audio_sample_rate: number;
  audio_variable_bitrate: boolean;
  audio_bit_depth: number;
  need_merge: boolean;
  audio_format: "ogg" | "wav";
  audio_codec: "opus" | "pcm";
}

/** The first WebSocket message about a recording. The history row is created from the same data. */
export interface StartAudioMessage {
  type: "start_audio";
  audio_id: string;
  /** In seconds. */
  audio_chunk_time: number;
  audio_sample_rate: number;
  audio_metadata: StartAudioMetadata;
  audio_context: AudioContextRecord;
  device_id: string;
  device_name: string;
  device_type: string;
  output_device_id?: string;
  output_device_name?: string;
  output_device_type?: string;
}
