import { TALVORAN_APP_VERSION } from "../../../../foundation/configConstants";
import { FormData } from "../../../../foundation/native/network";
import { requestService } from "../../../../services/api/requestService";
import { findSoundFile } from "../../../../services/audio/files/findSoundFile";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";

const TIMEOUT = 30_000;

/** What somebody says about a dictation, with all that may explain it. */
export async function sendFeedback(listed: VoiceHistoryModel, feedback: string) {
  // A list's rows come without their long texts.
  const row = (await voiceHistoryActions.getHistoryItem(listed.id)) ?? listed;
  const body = new FormData();
  body.append("data", JSON.stringify(recordOf(row, feedback.trim())));
  const audio = row.audio_local_path && (await findSoundFile(row.audio_local_path));
  if (audio) {
    body.append("audio", {
      uri: `file://${audio.path}`,
      name: `audio.${audio.kind}`,
      type: `audio/${audio.kind}`,
    });
  }
  return requestService.fetch("/user/feedback", { method: "POST", body, timeout: TIMEOUT });
}

/** The server knows the fields of a desktop app, which a phone has not got. */
const recordOf = (row: VoiceHistoryModel, feedback: string) => ({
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
