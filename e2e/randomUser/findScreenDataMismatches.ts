import { join } from "node:path";
import { Sqlite } from "../../server/Sqlite";
import type { PendingWrite } from "../../src/foundation/native/stored/ClientSettings";
import type { KeyboardSettingsSnapshot } from "../../src/foundation/native/stored/KeyboardSettings";
import type { SharedLocalSettings } from "../../src/foundation/native/stored/SharedLocalSettings";
import type { UserInfo } from "../../src/foundation/native/stored/UserInfo";
import { fillHistory } from "../fillHistory";
import type { PhoneInBrowser } from "../PhoneInBrowser";
import type { ScreenContent } from "./readScreen";

const DICTATED_TEXTS = ["Said yesterday.", "Said today.", "Said just now."];
const DICTIONARY_WORDS = ["Zugspitze", "Xylander", "Quokka"];

/** Adds dictionary words and dictations, so that neither list is empty. */
export async function addSampleData(phone: PhoneInBrowser): Promise<void> {
  const { user_id } = (await getStoredValue(phone, "userInfo")) as { user_id: string };
  for (const word of DICTIONARY_WORDS) phone.server.accounts.addWord(user_id, word);
  const dayMs = 86_400_000;
  await fillHistory(
    phone,
    DICTATED_TEXTS.map((refined_text, index) => ({
      refined_text,
      created_at: Date.now() + (index - 2) * dayMs,
    })),
  );
}

/**
 * Compares what the main app displays with the data stored on the phone and on the server. Returns
 * a description of each difference.
 */
export async function findScreenDataMismatches(
  phone: PhoneInBrowser,
  { texts, controls, keyboards }: ScreenContent,
  translate: (key: string) => Promise<string>,
): Promise<string[]> {
  const mismatches: string[] = [];
  const addMismatchUnless = (isConsistent: boolean, mismatch: string) =>
    isConsistent || mismatches.push(mismatch);
  const isTextVisible = async (key: string) => texts.includes(await translate(key));

  const storedTexts = getStoredDictationTexts(phone);
  for (const text of DICTATED_TEXTS.filter((dictatedText) => texts.includes(dictatedText))) {
    addMismatchUnless(
      storedTexts.includes(text),
      `The dictation "${text}" is visible, but deleted.`,
    );
  }
  addMismatchUnless(
    !(await isTextVisible("history__empty__no_dictations")) || storedTexts.length === 0,
    "The history says that it is empty, but it has dictations.",
  );

  const userInfo = (await getStoredValue(phone, "userInfo")) as UserInfo | null;
  if (!userInfo?.user_id) return mismatches;
  const storedWords = phone.server.accounts.getDictionary(userInfo.user_id).map(({ term }) => term);
  for (const word of DICTIONARY_WORDS.filter((dictionaryWord) => texts.includes(dictionaryWord))) {
    addMismatchUnless(
      storedWords.includes(word),
      `The word "${word}" is visible, but not in the dictionary.`,
    );
  }

  const hapticsLabel = await translate("keyboard_settings__haptic_feedback");
  const { enableInputMethodHaptics = false } = ((await getStoredValue(
    phone,
    "sharedLocalSettings",
  )) ?? {}) as Partial<SharedLocalSettings>;
  const hapticsSwitch = controls.find(
    ({ role, name }) => role === "switch" && name === hapticsLabel,
  );
  addMismatchUnless(
    !hapticsSwitch || hapticsSwitch.isOn === enableInputMethodHaptics,
    `The switch "${hapticsLabel}" shows ${hapticsSwitch?.isOn}, unlike the stored setting.`,
  );

  const { enabled_keyboards = [] } = await getKeyboardSettings(phone);
  for (const id of keyboards) {
    addMismatchUnless(
      enabled_keyboards.some((keyboard) => keyboard.id === id),
      `The keyboard "${id}" is visible, but removed.`,
    );
  }
  return mismatches;
}

/**
 * Returns the keyboard settings, including changes that the server hasn't saved yet. Returns an
 * empty object if none are stored, for example after the user has signed out.
 */
async function getKeyboardSettings(phone: PhoneInBrowser): Promise<KeyboardSettingsSnapshot> {
  const pendingWrite = await getStoredValue(
    phone,
    "clientSettings.pending_write.keyboard_settings",
  );
  const { intendedData } = (pendingWrite ?? {}) as Partial<PendingWrite>;
  return intendedData ?? (await getStoredValue(phone, "clientSettings.keyboard_settings")) ?? {};
}

const getStoredValue = (phone: PhoneInBrowser, key: string): Promise<unknown> =>
  phone.page.evaluate((key) => window.phone.storage.get(key), key);

function getStoredDictationTexts(phone: PhoneInBrowser): string[] {
  const database = new Sqlite(join(phone.dataPath, "documents/talvoranDB.db"), { readonly: true });
  const rows = database
    .prepare<[], { text: string }>("SELECT refined_text AS text FROM VoiceHistoryTable")
    .all();
  database.close();
  return rows.map(({ text }) => text);
}
