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

const ENGLISH_TAG = "en";

export const toKeyboardEntry = (inputMethod: InputMethod): KeyboardAppEntry => ({
  id: inputMethod.id,
  type: "ime",
  language: inputMethod.language,
  locale: inputMethod.locale,
  input_method: inputMethod.variant,
});

/**
 * Returns the keyboard pages to display, always including the voice page. Skips keyboards that this
 * version of the app doesn't support, but they remain in the stored settings.
 */
export function normalizeKeyboardSettingsEntries(entries: KeyboardAppEntry[]): KeyboardAppEntry[] {
  const supportedEntries = entries.filter(
    (entry) => entry.type === "voice" || getInputMethodByView(entry),
  );
  return supportedEntries.some(({ type }) => type === "voice")
    ? supportedEntries
    : [VOICE_KEYBOARD_ENTRY, ...supportedEntries];
}

/** Removes duplicate keyboards. The first entry of each keyboard remains. */
export const dedupeKeyboardEntries = (entries: KeyboardAppEntry[]): KeyboardAppEntry[] =>
  entries.filter(({ id }, index) => entries.findIndex((entry) => entry.id === id) === index);

/** Returns the default keyboard for an interface language. */
export function getKeyboardEntryByInterfaceLanguage(tag: string): KeyboardAppEntry {
  const wantedTag = tag.trim();
  const inputMethods = getAllInputMethods();
  const inputMethod =
    inputMethods.find(({ locale }) => locale === wantedTag) ??
    // Skip keyboards of a region that has its own interface language: for "es", don't return the
    // Mexican keyboard, because it belongs to "es-MX".
    inputMethods.find(
      ({ language, locale }) => language === wantedTag && !(locale in INTERFACE_LANGUAGE_TAG_MAP),
    );
  return inputMethod ? toKeyboardEntry(inputMethod) : FALLBACK_KEYBOARD_ENTRY;
}

/**
 * Returns the enabled keyboards plus the default ones: English and the interface language, placed
 * after the voice page. Returns null if there is nothing to add, or if the user has already enabled
 * or removed the English keyboard.
 */
export async function buildDefaultKeyboardEntries(
  snapshot: KeyboardSettingsSnapshot = {},
): Promise<KeyboardAppEntry[] | null> {
  const enabled = snapshot.enabled_keyboards?.length
    ? snapshot.enabled_keyboards
    : [VOICE_KEYBOARD_ENTRY];
  const isOptedOut = ({ id }: KeyboardAppEntry) => id in (snapshot.opted_out_keyboards ?? {});
  const isEnabled = (entry: KeyboardAppEntry) => enabled.some(({ id }) => id === entry.id);
  const englishEntry = getKeyboardEntryByInterfaceLanguage(ENGLISH_TAG);
  if (isEnabled(englishEntry) || isOptedOut(englishEntry)) return null;

  const [tag] = await getStorageInterfaceLanguageTags();
  const addedEntries = dedupeKeyboardEntries([
    englishEntry,
    getKeyboardEntryByInterfaceLanguage(tag || ENGLISH_TAG),
  ]).filter(
    (entry) => !isOptedOut(entry) && !isEnabled(entry) && !hasEntryWithSameLocale(enabled, entry),
  );
  if (addedEntries.length === 0) return null;
  const insertionIndex = enabled.findIndex(({ type }) => type === "voice") + 1;
  return [...enabled.slice(0, insertionIndex), ...addedEntries, ...enabled.slice(insertionIndex)];
}

const hasEntryWithSameLocale = (enabled: KeyboardAppEntry[], entry: KeyboardAppEntry) =>
  enabled.some(
    (enabledEntry) =>
      enabledEntry.type === "ime" && entry.type === "ime" && enabledEntry.locale === entry.locale,
  );
