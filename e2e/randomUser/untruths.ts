import { join } from "node:path";
import { Sqlite } from "../../server/Sqlite";
import type { PendingWrite } from "../../src/foundation/native/stored/ClientSettings";
import type { KeyboardSettingsSnapshot } from "../../src/foundation/native/stored/KeyboardSettings";
import type { SharedLocalSettings } from "../../src/foundation/native/stored/SharedLocalSettings";
import type { UserInfo } from "../../src/foundation/native/stored/UserInfo";
import { fillHistory } from "../fillHistory";
import type { PhoneInBrowser } from "../PhoneInBrowser";
import type { Seen } from "./look";

const SAID = ["Said yesterday.", "Said today.", "Said just now."];
const WORDS = ["Zugspitze", "Xylander", "Quokka"];

/** Something that the pages can show. */
export async function fill(phone: PhoneInBrowser): Promise<void> {
  const { user_id } = (await stored(phone, "userInfo")) as { user_id: string };
  for (const word of WORDS) phone.server.accounts.addWord(user_id, word);
  const day = 86_400_000;
  await fillHistory(
    phone,
    SAID.map((refined_text, place) => ({
      refined_text,
      created_at: Date.now() + (place - 2) * day,
    })),
  );
}

/** What the pages say, and what is otherwise in the phone's storage or on the server. */
export async function findContradictions(
  phone: PhoneInBrowser,
  { texts, controls, keyboards }: Seen,
  translate: (key: string) => Promise<string>,
): Promise<string[]> {
  const found: string[] = [];
  const claim = (isTrue: boolean, what: string) => isTrue || found.push(what);
  const says = async (key: string) => texts.includes(await translate(key));

  const said = dictations(phone);
  for (const text of SAID.filter((each) => texts.includes(each))) {
    claim(said.includes(text), `"${text}" has been deleted.`);
  }
  claim(
    !(await says("history__empty__no_dictations")) || said.length === 0,
    "There are dictations.",
  );

  const userInfo = (await stored(phone, "userInfo")) as UserInfo | null;
  if (!userInfo?.user_id) return found;
  const words = phone.server.accounts.dictionary(userInfo.user_id).map(({ term }) => term);
  for (const word of WORDS.filter((each) => texts.includes(each))) {
    claim(words.includes(word), `"${word}" is not in the dictionary.`);
  }

  const haptics = await translate("keyboard_settings__haptic_feedback");
  const { enableInputMethodHaptics = false } = ((await stored(phone, "sharedLocalSettings")) ??
    {}) as Partial<SharedLocalSettings>;
  const toggle = controls.find(({ role, name }) => role === "switch" && name === haptics);
  claim(
    !toggle || toggle.isOn === enableInputMethodHaptics,
    `"${haptics}" is not ${toggle?.isOn}.`,
  );

  const { enabled_keyboards = [] } = await keyboardSettings(phone);
  for (const id of keyboards) {
    claim(
      enabled_keyboards.some((each) => each.id === id),
      `"${id}" has been removed.`,
    );
  }
  return found;
}

/** With the last choices, which the server may still have to learn. Nothing once its owner has gone. */
async function keyboardSettings(phone: PhoneInBrowser): Promise<KeyboardSettingsSnapshot> {
  const unsent = await stored(phone, "clientSettings.pending_write.keyboard_settings");
  const { intendedData } = (unsent ?? {}) as Partial<PendingWrite>;
  return intendedData ?? (await stored(phone, "clientSettings.keyboard_settings")) ?? {};
}

const stored = (phone: PhoneInBrowser, key: string): Promise<unknown> =>
  phone.page.evaluate((key) => window.phone.storage.get(key), key);

function dictations(phone: PhoneInBrowser): string[] {
  const file = new Sqlite(join(phone.folder, "documents/talvoranDB.db"), { readonly: true });
  const rows = file
    .prepare<[], { text: string }>("SELECT refined_text AS text FROM VoiceHistoryTable")
    .all();
  file.close();
  return rows.map(({ text }) => text);
}
