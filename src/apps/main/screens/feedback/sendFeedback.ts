import { TALVORAN_APP_VERSION } from "../../../../foundation/configConstants";
import { FormData } from "../../../../foundation/native/network";
import { requestService } from "../../../../services/api/requestService";
import { findAudioFile } from "../../../../services/audio/files/findAudioFile";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";

const FEEDBACK_TIMEOUT_MS = 30_000;

/**
 * Sends the user's feedback about a dictation, together with the recording and debug information.
 */
export async function sendFeedback(listRow: VoiceHistoryModel, feedback: string) {
  // Load the complete row, because the history list loads only some of its columns.
  const row = (await voiceHistoryActions.getHistoryItem(listRow.id)) ?? listRow;
  const body = new FormData();
  body.append("data", JSON.stringify(createFeedbackRecord(row, feedback.trim())));
  const audioFile = row.audio_local_path && (await findAudioFile(row.audio_local_path));
  if (audioFile) {
    body.append("audio", {
      uri: `file://${audioFile.path}`,
      name: `audio.${audioFile.kind}`,
      type: `audio/${audioFile.kind}`,
    });
  }
  return requestService.fetch("/user/feedback", {
    method: "POST",
    body,
    timeout: FEEDBACK_TIMEOUT_MS,
  });
}

/**
 * Creates the record that the server expects. Fields that only the desktop app uses have fixed
 * values.
 */
const createFeedbackRecord = (row: VoiceHistoryModel, feedback: string) => ({
  audio_id: row.audio_id,
  feedback,
  refined_transcript: row.refined_text ?? "",
  audio_context: row.audio_context ?? {},
  duration: row.duration,
  app_version: row.app_version || TALVORAN_APP_VERSION,
  mic_device: row.mic_device,
  edited_text: null,
  edited_text_status: "NOT_EXTRACTED",
  edited_text_attempts: 0,
  languages: null,
  detected_language: null,
  status: row.status,
  hasRevertedAI: null,
  ax_text: null,
  ax_html: null,
  debug_info: row.debug_info ?? {},
});
