import { darwinEventBusService } from "../foundation/darwinEventBusService";
import { LocaleModule } from "../foundation/native/LocaleModule";
import { sharedStorageService } from "../foundation/storage/sharedStorageService";
import { i18n } from "./i18n";
import {
  INTERFACE_LANGUAGE_TAG_MAP,
  type InterfaceLanguageInfo,
  type InterfaceLanguageTag,
} from "./interfaceLanguages";
import { normalizeLanguageTag } from "./normalizeLanguageTag";
import { sortForLanguagePicker } from "./sortForLanguagePicker";

/** Entry in the stored list of languages that represents the device's language. */
export const SYSTEM_LANGUAGE_TAG = "locale";

/**
 * Returns the recently used interface languages, starting with the current one. Only the main app
 * changes this list.
 */
export async function getStorageInterfaceLanguageTags(): Promise<string[]> {
  return (await sharedStorageService.getItem("interfaceLanguageTags")) ?? [];
}

export async function setStorageInterfaceLanguageTag(tag: string): Promise<void> {
  const otherTags = (await getStorageInterfaceLanguageTags()).filter(
    (storedTag) => storedTag !== tag,
  );
  await sharedStorageService.setItem("interfaceLanguageTags", [tag, ...otherTags]);
  await darwinEventBusService.emit("onInterfaceLanguageUpdate");
}

/**
 * Returns all interface languages in the order of the language picker: recently used languages come
 * first.
 */
export async function getInterfaceLanguages(tags?: string[]): Promise<InterfaceLanguageInfo[]> {
  const recentTags = tags ?? (await getStorageInterfaceLanguageTags());
  const languages = Object.values(INTERFACE_LANGUAGE_TAG_MAP);
  return sortForLanguagePicker(languages, recentTags[0] === SYSTEM_LANGUAGE_TAG ? [] : recentTags);
}

export async function getSystemInterfaceLocale(): Promise<InterfaceLanguageTag> {
  const [preferredLocale] = await LocaleModule.getLocales();
  return normalizeLanguageTag(preferredLocale?.languageTag);
}

/**
 * Returns the stored interface language. If none is stored, or if the stored value represents the
 * device's language, returns the device's language.
 */
export async function getEffectiveInterfaceLocale(): Promise<InterfaceLanguageTag> {
  const [chosenTag] = await getStorageInterfaceLanguageTags();
  if (chosenTag && chosenTag !== SYSTEM_LANGUAGE_TAG) return normalizeLanguageTag(chosenTag);
  return getSystemInterfaceLocale();
}

export async function changeInterfaceLanguageTag(tag: InterfaceLanguageTag): Promise<void> {
  await setStorageInterfaceLanguageTag(tag);
  await i18n.changeLanguage(tag);
}

/**
 * Returns the interface language for the keyboard. The keyboard uses the language that the main app
 * has stored, and doesn't check the device's language itself.
 */
export async function getStoredInterfaceLocale(): Promise<InterfaceLanguageTag> {
  const [chosenTag] = await getStorageInterfaceLanguageTags();
  return normalizeLanguageTag(chosenTag);
}

export async function syncInterfaceLanguageTag(): Promise<void> {
  await i18n.changeLanguage(await getStoredInterfaceLocale());
}
