import type { ImportantNotification } from "../../../foundation/native/stored/ImportantNotification";
import type { StartAudioMessage } from "../startAudioMessage";

/** The names of the dictation modes in the server's API. "ask_anything" stands for a rewrite. */
export type VoiceMessageMode = "transcript" | "ask_anything" | "translation";

export interface ModeParameters {
  selected_text?: string;
  output_language?: string;
}

export interface SetModeConfigMessage {
  type: "set_mode_config";
  mode: VoiceMessageMode;
  audio_id: string;
  parameters?: ModeParameters;
}

/** Describes a clip. The next WebSocket frame contains the clip's audio. */
export interface SetAudioChunkInfoMessage {
  audio_id: string;
  type: "set_audio_chunk_info";
  index: number;
  /** In bytes. */
  size: number;
  /** In seconds. */
  duration: number;
}

export interface EndAudioMessage {
  type: "end_audio";
  audio_id: string;
  /** In seconds. */
  audio_time: number;
  /** Time between the end of the recording and this message, such as "1520ms". */
  diff: string;
  send_time: number;
  start_recording_time?: number;
  stop_recording_time: number;
  user_over_time: number;
  record_pressed_to_audio_stream_connected_latency_ms?: number;
  record_pressed_to_first_audio_sample_latency_ms?: number;
  output_device_id?: string;
  output_device_name?: string;
  output_device_type?: string;
}

export type ClientVoiceMessage = StartAudioMessage | SetModeConfigMessage | EndAudioMessage;

export interface RefineResult {
  audio_id: string;
  refined_text: string;
}

export interface ServerFailure {
  audio_id?: string;
  code?: number;
  detail?: string;
}

/** A message from the server, with the payload keyed by the message's type. */
export interface ServerVoiceMessage {
  refine_completed?: RefineResult;
  refine_selected_text?: RefineResult;
  audio_processing_completed?: RefineResult;
  error?: ServerFailure;
  transcription_error?: ServerFailure;
  refine_error?: ServerFailure;
  refine_selected_text_error?: ServerFailure;
  audio_processing_error?: ServerFailure;
  process_mode?: { web_access?: unknown };
  received_audio_chunk_count?: { index: number };
  debug_info?: { audio_id: string; [field: string]: unknown };
  important_notification?: ImportantNotification;
  [field: string]: unknown;
}
