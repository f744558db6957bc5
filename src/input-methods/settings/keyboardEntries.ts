import type {
  KeyboardAppEntry,
  KeyboardSettingsSnapshot,
} from "../../foundation/native/stored/KeyboardSettings";
import { getStorageInterfaceLanguageTags } from "../../i18n/interfaceLanguageChoice";
import { INTERFACE_LANGUAGE_TAG_MAP } from "../../i18n/interfaceLanguages";
import type { InputMethod } from "../InputMethod";
import { getAllInputMethods, getInputMethodByView } from "../inputMethods";

export const VOICE_KEYBOARD_ENTRY: KeyboardAppEntry = { id: "voice", type: "voice" };

export const FALLBACK_KEYBOARD_ENTRY: KeyboardAppEntry = {
  id: "ime:en-US:qwerty",
  type: "ime",
  language: "en",
  locale: "en-US",
  input_method: "qwerty",
};

const ENGLISH = "en";

export const toKeyboardEntry = (method: InputMethod): KeyboardAppEntry => ({
  id: method.id,
  type: "ime",
  language: method.language,
  locale: method.locale,
  input_method: method.variant,
});

/** What the screens show: keyboards that this version does not know stay stored, unseen. */
export function normalizeKeyboardSettingsEntries(entries: KeyboardAppEntry[]): KeyboardAppEntry[] {
  const known = entries.filter((entry) => entry.type === "voice" || getInputMethodByView(entry));
  return known.some(({ type }) => type === "voice") ? known : [VOICE_KEYBOARD_ENTRY, ...known];
}

/** The first of each. */
export const dedupeKeyboardEntries = (entries: KeyboardAppEntry[]): KeyboardAppEntry[] =>
  entries.filter(({ id }, index) => entries.findIndex((entry) => entry.id === id) === index);

/** The first keyboard for somebody who reads the apps in this language. */
export function getKeyboardEntryByInterfaceLanguage(tag: string): KeyboardAppEntry {
  const wanted = tag.trim();
  const methods = getAllInputMethods();
  const method =
    methods.find(({ locale }) => locale === wanted) ??
    // "es" is not served by the keyboard of a region that has texts of its own.
    methods.find(
      ({ language, locale }) => language === wanted && !(locale in INTERFACE_LANGUAGE_TAG_MAP),
    );
  return method ? toKeyboardEntry(method) : FALLBACK_KEYBOARD_ENTRY;
}

/**
 * The list with English and the interface's language behind the voice page. Null
 * when there is nothing to add, also for whoever has English or has removed it.
 */
export async function buildDefaultKeyboardEntries(
  snapshot: KeyboardSettingsSnapshot = {},
): Promise<KeyboardAppEntry[] | null> {
  const enabled = snapshot.enabled_keyboards?.length
    ? snapshot.enabled_keyboards
    : [VOICE_KEYBOARD_ENTRY];
  const isRemoved = ({ id }: KeyboardAppEntry) => id in (snapshot.opted_out_keyboards ?? {});
  const isEnabled = (entry: KeyboardAppEntry) => enabled.some(({ id }) => id === entry.id);
  const english = getKeyboardEntryByInterfaceLanguage(ENGLISH);
  if (isEnabled(english) || isRemoved(english)) return null;

  const [tag] = await getStorageInterfaceLanguageTags();
  const added = dedupeKeyboardEntries([
    english,
    getKeyboardEntryByInterfaceLanguage(tag || ENGLISH),
  ]).filter((entry) => !isRemoved(entry) && !isEnabled(entry) && !hasLocaleOf(enabled, entry));
  if (added.length === 0) return null;
  const place = enabled.findIndex(({ type }) => type === "voice") + 1;
  return [...enabled.slice(0, place), ...added, ...enabled.slice(place)];
}

const hasLocaleOf = (enabled: KeyboardAppEntry[], entry: KeyboardAppEntry) =>
  enabled.some(
    (each) => each.type === "ime" && entry.type === "ime" && each.locale === entry.locale,
  );
