import { Database } from "./sqlite/Database";
import { VoiceHistoryModel, VoiceHistoryTable } from "./VoiceHistoryModel";

const INDEXES = [
  `CREATE INDEX IF NOT EXISTS voice_history_created_at_idx ON ${VoiceHistoryTable} (created_at);`,
  `CREATE INDEX IF NOT EXISTS voice_history_audio_id_idx ON ${VoiceHistoryTable} (audio_id);`,
  `CREATE INDEX IF NOT EXISTS voice_history_status_idx ON ${VoiceHistoryTable} (status);`,
  `CREATE INDEX IF NOT EXISTS voice_history_user_id_idx ON ${VoiceHistoryTable} (user_id);`,
  `CREATE INDEX IF NOT EXISTS voice_history_user_status_created_idx ON ${VoiceHistoryTable} (user_id, status, created_at);`,
];

/**
 * Indexes for two frequent queries: the user's history list, and recordings that are old enough to
 * be deleted. Without these indexes, both queries would scan the whole table.
 */
const PARTIAL_INDEXES = [
  `CREATE INDEX IF NOT EXISTS voice_history_list_idx ON ${VoiceHistoryTable} (user_id, created_at) WHERE status IS NOT NULL;`,
  `CREATE INDEX IF NOT EXISTS voice_history_audio_idx ON ${VoiceHistoryTable} (created_at) WHERE audio_local_path IS NOT NULL;`,
];

/**
 * Migrations for existing databases. Never change a released migration, because it has already run
 * on users' devices.
 */
export const voiceHistoryMigrations = [
  { toVersion: 2, statements: INDEXES },
  {
    toVersion: 3,
    statements: [
      `ALTER TABLE ${VoiceHistoryTable} ADD COLUMN mode TEXT NOT NULL DEFAULT 'voice_transcript';`,
    ],
  },
  {
    toVersion: 4,
    statements: [`ALTER TABLE ${VoiceHistoryTable} ADD COLUMN mode_meta TEXT;`, ...PARTIAL_INDEXES],
  },
];

const columnDefinitions = Object.entries(VoiceHistoryModel.columns).map(
  ([name, { type }]) => `${name} ${type}`,
);

/**
 * The schema for new databases. Only the ID is required. For example, a dictation in progress has
 * no status yet.
 */
export const databaseSchema = {
  version: 4,
  create: [
    `CREATE TABLE ${VoiceHistoryTable} (id TEXT PRIMARY KEY NOT NULL, ${columnDefinitions.join(", ")});`,
    ...INDEXES,
    ...PARTIAL_INDEXES,
  ],
};

/** The history database, shared by the keyboard and the main app. */
export const database = new Database({
  name: "talvoranDB",
  ...databaseSchema,
  migrations: voiceHistoryMigrations,
});
