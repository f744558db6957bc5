import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { Sqlite } from "../server/Sqlite";
import type { PhoneInBrowser } from "./PhoneInBrowser";

type Row = Record<string, string | number | null | undefined>;

/** Puts dictations into the phone's history, as the keyboard would have written them. */
export async function fillHistory(phone: PhoneInBrowser, rows: Iterable<Row>): Promise<void> {
  const { user_id } = (await phone.page.evaluate(() => window.phone.storage.get("userInfo"))) as {
    user_id: string;
  };
  const file = new Sqlite(join(phone.folder, "documents/talvoranDB.db"));
  file.transaction(() => {
    for (const given of rows) {
      const id = randomUUID();
      const row = {
        id,
        audio_id: id,
        status: "transcript",
        user_id,
        mode: "voice_transcript",
        ...given,
      };
      const names = Object.keys(row);
      file
        .prepare(
          `INSERT INTO VoiceHistoryTable (${names}) VALUES (${names.map((name) => `@${name}`)})`,
        )
        .run(row);
    }
  })();
  file.close();
}
