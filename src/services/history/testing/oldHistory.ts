import { join } from "node:path";
import { TestPhone } from "../../../../phone/testing/phone";
import { Sqlite } from "../../../../server/Sqlite";

const OLD_COLUMNS = `created_at, updated_at, title, audio_id, status, duration, audio_local_path,
  audio_metadata, audio_context, debug_info, audio_start_params, audio_end_params, chunks,
  refined_text, user_id, app_version, mic_device, mic_device_info, languages, detected_language,
  focused_app_name, focused_app_bundle_id, focused_app_window_title, focused_app_window_web_title,
  focused_app_window_web_domain, focused_app_window_web_url, hasRevertedAI, edited_text,
  edited_text_status, edited_text_attempts, ax_text, ax_html, error, message`;

export const fileOf = (phone: TestPhone) => join(phone.folder, "documents/talvoranDB.db");

/** The file that an older app has left on this phone, open to write rows into. */
export async function oldHistory(phone: TestPhone, version: number, extra = "") {
  // On the phone itself, the module would make a new file.
  const { schema, voiceHistoryMigrations: migrations } = await new TestPhone().run(
    "main",
    () => import("../database"),
  );
  const file = new Sqlite(fileOf(phone));
  file.exec(`CREATE TABLE VoiceHistoryTable (id TEXT PRIMARY KEY, ${OLD_COLUMNS}); ${extra}`);
  for (const { toVersion, statements } of migrations) {
    if (toVersion <= version) file.exec(statements.join(""));
  }
  file.pragma(`user_version = ${version}`);
  return { file, options: { name: "talvoranDB", ...schema, migrations } };
}
