import { join } from "node:path";
import { TestPhone } from "../../../../phone/testing/TestPhone";
import { Sqlite } from "../../../../server/Sqlite";

const OLD_COLUMNS = `created_at, updated_at, title, audio_id, status, duration, audio_local_path,
  audio_metadata, audio_context, debug_info, audio_start_params, audio_end_params, chunks,
  refined_text, user_id, app_version, mic_device, mic_device_info, languages, detected_language,
  focused_app_name, focused_app_bundle_id, focused_app_window_title, focused_app_window_web_title,
  focused_app_window_web_domain, focused_app_window_web_url, hasRevertedAI, edited_text,
  edited_text_status, edited_text_attempts, ax_text, ax_html, error, message`;

export const getDatabasePath = (phone: TestPhone) => join(phone.folder, "documents/talvoranDB.db");

/**
 * Creates a history database with the schema of an older app version on the simulated phone. The
 * returned database is still open, so that the test can add rows.
 */
export async function createOldDatabase(phone: TestPhone, version: number, extraSql = "") {
  // Import the migrations on another simulated phone, because the import creates a new database
  // file.
  const { databaseSchema, voiceHistoryMigrations: migrations } = await new TestPhone().loadInApp(
    "main",
    () => import("../database"),
  );
  const database = new Sqlite(getDatabasePath(phone));
  database.exec(
    `CREATE TABLE VoiceHistoryTable (id TEXT PRIMARY KEY, ${OLD_COLUMNS}); ${extraSql}`,
  );
  for (const { toVersion, statements } of migrations) {
    if (toVersion <= version) database.exec(statements.join(""));
  }
  database.pragma(`user_version = ${version}`);
  return { database, options: { name: "talvoranDB", ...databaseSchema, migrations } };
}
