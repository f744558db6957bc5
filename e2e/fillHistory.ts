import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { Sqlite } from "../server/Sqlite";
import type { PhoneInBrowser } from "./PhoneInBrowser";

type HistoryRow = Record<string, string | number | null | undefined>;

/**
 * Adds dictations to the phone's history database. By default, they are successful and belong to
 * the signed-in user.
 */
export async function fillHistory(
  phone: PhoneInBrowser,
  rows: Iterable<HistoryRow>,
): Promise<void> {
  const { user_id } = (await phone.page.evaluate(() => window.phone.storage.get("userInfo"))) as {
    user_id: string;
  };
  const database = new Sqlite(join(phone.dataPath, "documents/talvoranDB.db"));
  database.transaction(() => {
    for (const values of rows) {
      const id = randomUUID();
      const row = {
        id,
        audio_id: id,
        status: "transcript",
        user_id,
        mode: "voice_transcript",
        ...values,
      };
      const columnNames = Object.keys(row);
      database
        .prepare(
          `INSERT INTO VoiceHistoryTable (${columnNames}) VALUES (${columnNames.map((name) => `@${name}`)})`,
        )
        .run(row);
    }
  })();
  database.close();
}
