import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { filesWith } from "../phone/testing/filesWith";
import { Sqlite } from "../server/Sqlite";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

const TO_SERVER_AND_BACK = { timeout: 20_000 };

type Press = (text: string) => Promise<void>;

const WAYS: [
  name: string,
  isSecret: boolean,
  act: (press: Press, phone: PhoneInBrowser) => Promise<void>,
][] = [
  [
    "everything was deleted",
    false,
    async (press, { main }) => {
      await press("History");
      await main.getByText("See you tomorrow.").last().waitFor();
      await press("More");
      await press("Delete all");
      await press("Delete all");
    },
  ],
  [
    "no history is to be kept",
    false,
    async (press, { main }) => {
      await press("History");
      await main.getByText("See you tomorrow.").last().waitFor();
      await press("Keep history");
      await press("Never");
      await press("Confirm");
    },
  ],
  [
    "they had grown too old, without network",
    false,
    async (press, { main, page, folder, errors }) => {
      const file = new Sqlite(join(folder, "documents/talvoranDB.db"));
      file.exec("UPDATE VoiceHistoryTable SET created_at = created_at - 2 * 86400000");
      file.close();
      await page.evaluate(async () => {
        window.phone.set({ online: false });
        await window.phone.restart("main");
        window.phone.show("main");
      });
      await press("History");
      await main.getByText("See you tomorrow.").last().waitFor();
      await press("Keep history");
      await press("24 hours");
      await press("Delete");
      // The connection has been lost.
      errors.length = 0;
    },
  ],
  [
    "one after the other was deleted",
    false,
    async (press, phone) => {
      await press("History");
      for (const text of ["See you tomorrow.", "Where is the station?"]) {
        const row = phone.main.getByText(text, { exact: true }).last();
        await phone.pull(await getStableCenter(row), { x: -150, y: 0 });
        await press("More");
        await press("Delete transcript");
        await press("Delete");
        await row.waitFor({ state: "detached" });
      }
    },
  ],
  [
    "the account was closed",
    false,
    async (press, { page }) => {
      await page.evaluate(() => window.phone.open("talvoran://account-settings"));
      await press("Sign out");
      await press("Deactivate account");
      await press("Confirm deactivation");
    },
  ],
  ["they went into a password field", true, async () => {}],
];

it.each(WAYS)(
  "no word that was dictated is left on the phone once %s",
  async (_, isSecret, act) => {
    const phone = await openPhone(SILENT_MICROPHONE);
    if (isSecret) await phone.page.evaluate(() => window.phone.set({ host: { keyboardType: 7 } }));
    await phone.write();
    for (const [spoken, written] of [
      ["where is the station", /Where is the station\?$/],
      ["see you tomorrow", /See you tomorrow\.$/],
    ] as const) {
      await phone.tap(await phone.key("Tap to speak"));
      await playSpeech(phone, spoken);
      await phone.tap(await phone.key("Tap again to finish"));
      await expect.poll(() => phone.text(), TO_SERVER_AND_BACK).toMatch(written);
    }
    await phone.page.evaluate(() => window.phone.show("main"));
    const press: Press = async (text) => {
      const named = phone.main.getByRole("button", { name: text, exact: true });
      const seen = phone.main.getByText(text, { exact: true });
      await phone.tap(await getStableCenter(named.or(seen).last()));
    };
    await act(press, phone);
    const left = () => ({
      words: ["station", "tomorrow"].flatMap((word) => filesWith(phone.folder, word)),
      sounds: readdirSync(join(phone.folder, "documents/audio")),
    });
    await expect.poll(left, { timeout: 5000 }).toEqual({ words: [], sounds: [] });
    expect(phone.errors).toEqual([]);
  },
);
