import type { AudioContextRecord } from "./audioContextRecord";

/** How the clips of a recording are made; the history keeps it for a later upload. */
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

/** Opens a recording on the socket, and gives the history its first row. */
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
