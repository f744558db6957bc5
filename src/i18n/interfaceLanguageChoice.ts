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

/**
 * The languages chosen so far, the one in force first. Only the main app writes
 * them. "locale" in front means the phone's language.
 */
const SYSTEM_LANGUAGE_TAG = "locale";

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

/** Every language as a picker lists them, the recent choices first. */
export async function getInterfaceLanguages(tags?: string[]): Promise<InterfaceLanguageInfo[]> {
  const recentTags = tags ?? (await getStorageInterfaceLanguageTags());
  const languages = Object.values(INTERFACE_LANGUAGE_TAG_MAP);
  return sortForLanguagePicker(languages, recentTags[0] === SYSTEM_LANGUAGE_TAG ? [] : recentTags);
}

export async function getSystemInterfaceLocale(): Promise<InterfaceLanguageTag> {
  const [preferredLocale] = await LocaleModule.getLocales();
  return normalizeLanguageTag(preferredLocale?.languageTag);
}

/** The chosen language, or the phone's as long as nobody has chosen. */
export async function getEffectiveInterfaceLocale(): Promise<InterfaceLanguageTag> {
  const [chosenTag] = await getStorageInterfaceLanguageTags();
  if (chosenTag && chosenTag !== SYSTEM_LANGUAGE_TAG) return normalizeLanguageTag(chosenTag);
  return getSystemInterfaceLocale();
}

export async function changeInterfaceLanguageTag(tag: InterfaceLanguageTag): Promise<void> {
  await setStorageInterfaceLanguageTag(tag);
  await i18n.changeLanguage(tag);
}

/** What the keyboard shows: it leaves the phone's language to the main app. */
export async function getStoredInterfaceLocale(): Promise<InterfaceLanguageTag> {
  const [chosenTag] = await getStorageInterfaceLanguageTags();
  return normalizeLanguageTag(chosenTag);
}

export async function syncInterfaceLanguageTag(): Promise<void> {
  await i18n.changeLanguage(await getStoredInterfaceLocale());
}
