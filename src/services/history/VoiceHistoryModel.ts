import { DEFAULT_AUDIO_CACHE_DIR, joinPath } from "../../foundation/files/paths";
import type { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { IS_ANDROID } from "../../foundation/platformConstants";
import type { AudioContextRecord } from "../voice/audioContextRecord";
import type { StartAudioMetadata } from "../voice/startAudioMessage";
import {
  booleanColumn,
  type ColumnChanges,
  dateColumn,
  jsonColumn,
  numberColumn,
  textColumn,
} from "./sqlite/columns";
import { createModel } from "./sqlite/model";

export const VoiceHistoryTable = "VoiceHistoryTable";

/**
 * The status of a history row. It is null while the dictation is in progress, and also if nothing
 * was said. Rows without a status aren't listed.
 */
export type VoiceHistoryStatus = "transcript" | "error" | "dismissed";

export interface VoiceModeMeta {
  selected_text?: string;
  output_language?: string;
}

/**
 * The columns of the history table. The app never writes some of them, but existing databases
 * contain them.
 */
const columns = {
  created_at: dateColumn(),
  updated_at: dateColumn(),
  /**
   * "silence" if nothing was said. This distinguishes silent dictations from those still in
   * progress, because the status is null for both.
   */
  title: textColumn<"silence">(),
  audio_id: textColumn(),
  status: textColumn<VoiceHistoryStatus>(),
  /** In seconds; 0 until the recording has ended. */
  duration: numberColumn(),
  audio_local_path: {
    ...textColumn(),
    fromSqlValue: (path: string | number) => resolveAudioPath(String(path)),
  },
  mode: textColumn<VoiceSessionModeEnum>(),
  mode_meta: jsonColumn<VoiceModeMeta>(),
  audio_metadata: jsonColumn<StartAudioMetadata>(),
  audio_context: jsonColumn<AudioContextRecord>(),
  debug_info: jsonColumn<Record<string, unknown>>(),
  audio_start_params: jsonColumn<unknown>(),
  audio_end_params: jsonColumn<unknown>(),
  chunks: jsonColumn<unknown>(),
  refined_text: textColumn(),
  /**
   * The ID of the user who was signed in when the recording started, or "" if no user was signed
   * in.
   */
  user_id: textColumn(),
  app_version: textColumn(),
  mic_device: textColumn(),
  mic_device_info: jsonColumn<string>(),
  languages: textColumn(),
  detected_language: textColumn(),
  focused_app_name: textColumn(),
  focused_app_bundle_id: textColumn(),
  focused_app_window_title: textColumn(),
  focused_app_window_web_title: textColumn(),
  focused_app_window_web_domain: textColumn(),
  focused_app_window_web_url: textColumn(),
  hasRevertedAI: booleanColumn(),
  edited_text: textColumn(),
  edited_text_status: textColumn(),
  edited_text_attempts: numberColumn(),
  ax_text: textColumn(),
  ax_html: textColumn(),
  error: jsonColumn<unknown>(),
  message: jsonColumn<unknown>(),
};

export type VoiceHistoryValues = ColumnChanges<typeof columns>;

/** A row of the dictation history. */
export class VoiceHistoryModel extends createModel(VoiceHistoryTable, columns) {
  /** The transcript without the leading space that separates it from the text before the caret. */
  get trimmedText(): string {
    return this.refined_text?.trimStart() ?? "";
  }

  /** Returns a plain object with the row's values, for example to create a copy of the row. */
  static convertToObject(row: VoiceHistoryModel) {
    return {
      id: row.id,
      created_at: row.created_at,
      updated_at: row.updated_at,
      audio_id: row.audio_id,
      status: row.status,
      duration: row.duration,
      mode: row.mode,
      mode_meta: row.mode_meta,
      audio_local_path: row.audio_local_path,
      audio_metadata: row.audio_metadata,
      audio_context: row.audio_context,
      refined_text: row.refined_text,
      debug_info: row.debug_info,
      audio_start_params: row.audio_start_params,
      audio_end_params: row.audio_end_params,
      user_id: row.user_id,
      app_version: row.app_version,
      mic_device: row.mic_device,
      mic_device_info: row.mic_device_info,
      languages: row.languages,
      detected_language: row.detected_language,
      chunks: row.chunks,
      error: row.error,
      message: row.message,
      focused_app_name: row.focused_app_name,
      focused_app_bundle_id: row.focused_app_bundle_id,
      focused_app_window_title: row.focused_app_window_title,
      focused_app_window_web_title: row.focused_app_window_web_title,
      focused_app_window_web_domain: row.focused_app_window_web_domain,
      focused_app_window_web_url: row.focused_app_window_web_url,
      hasRevertedAI: row.hasRevertedAI,
      edited_text: row.edited_text,
      edited_text_status: row.edited_text_status,
      edited_text_attempts: row.edited_text_attempts,
      ax_text: row.ax_text,
      ax_html: row.ax_html,
    };
  }
}

/**
 * Returns the current path of a recording. On iOS, the app's folder moves with each app update, so
 * the part of a stored path before "/audio/" may be outdated.
 */
function resolveAudioPath(path: string): string {
  if (IS_ANDROID) return path;
  const relativePath = path.split("/audio/")[1];
  return relativePath ? joinPath(DEFAULT_AUDIO_CACHE_DIR, relativePath) : path;
}
