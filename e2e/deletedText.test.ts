import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { findFilesContaining } from "../phone/testing/findFilesContaining";
import { Sqlite } from "../server/Sqlite";
import { openPhone } from "./openPhone";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

const SERVER_TIMEOUT_OPTIONS = { timeout: 20_000 };

type TapText = (text: string) => Promise<void>;

const DELETION_CASES: [
  name: string,
  isPassword: boolean,
  deleteTexts: (tap: TapText, phone: PhoneInBrowser) => Promise<void>,
][] = [
  [
    "deleting the whole history",
    false,
    async (tap, { mainApp }) => {
      await tap("History");
      await mainApp.getByText("See you tomorrow.").last().waitFor();
      await tap("More");
      await tap("Delete all");
      await tap("Delete all");
    },
  ],
  [
    "turning off the history",
    false,
    async (tap, { mainApp }) => {
      await tap("History");
      await mainApp.getByText("See you tomorrow.").last().waitFor();
      await tap("Keep history");
      await tap("Never");
      await tap("Confirm");
    },
  ],
  [
    "shortening the retention time while offline",
    false,
    async (tap, { mainApp, page, dataPath, errors }) => {
      const database = new Sqlite(join(dataPath, "documents/talvoranDB.db"));
      database.exec("UPDATE VoiceHistoryTable SET created_at = created_at - 2 * 86400000");
      database.close();
      await page.evaluate(async () => {
        window.phone.set({ online: false });
        await window.phone.restart("main");
        window.phone.show("main");
      });
      await tap("History");
      await mainApp.getByText("See you tomorrow.").last().waitFor();
      await tap("Keep history");
      await tap("24 hours");
      await tap("Delete");
      // Ignore the errors caused by the lost connection.
      errors.length = 0;
    },
  ],
  [
    "deleting each dictation",
    false,
    async (tap, phone) => {
      await tap("History");
      for (const text of ["See you tomorrow.", "Where is the station?"]) {
        const row = phone.mainApp.getByText(text, { exact: true }).last();
        await phone.drag(await getStableCenter(row), { x: -150, y: 0 });
        await tap("More");
        await tap("Delete transcript");
        await tap("Delete");
        await row.waitFor({ state: "detached" });
      }
    },
  ],
  [
    "deactivating the account",
    false,
    async (tap, { page }) => {
      await page.evaluate(() => window.phone.open("talvoran://account-settings"));
      await tap("Sign out");
      await tap("Deactivate account");
      await tap("Confirm deactivation");
    },
  ],
  ["dictating into a password field", true, async () => {}],
];

it.each(DELETION_CASES)(
  "leaves no dictated text or recording on the phone after %s",
  async (_, isPassword, deleteTexts) => {
    const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
    if (isPassword)
      await phone.page.evaluate(() => window.phone.set({ host: { keyboardType: 7 } }));
    await phone.openNote();
    for (const [spoken, expectedText] of [
      ["where is the station", /Where is the station\?$/],
      ["see you tomorrow", /See you tomorrow\.$/],
    ] as const) {
      await phone.tap(await phone.getKeyCenter("Tap to speak"));
      await playSpeech(phone, spoken);
      await phone.tap(await phone.getKeyCenter("Tap again to finish"));
      await expect.poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS).toMatch(expectedText);
    }
    await phone.page.evaluate(() => window.phone.show("main"));
    const tap: TapText = async (text) => {
      const button = phone.mainApp.getByRole("button", { name: text, exact: true });
      const textElement = phone.mainApp.getByText(text, { exact: true });
      await phone.tap(await getStableCenter(button.or(textElement).last()));
    };
    await deleteTexts(tap, phone);
    const findRemainingData = () => ({
      textFiles: ["station", "tomorrow"].flatMap((word) =>
        findFilesContaining(phone.dataPath, word),
      ),
      recordings: readdirSync(join(phone.dataPath, "documents/audio")),
    });
    await expect
      .poll(findRemainingData, { timeout: 5000 })
      .toEqual({ textFiles: [], recordings: [] });
    expect(phone.errors).toEqual([]);
  },
);
