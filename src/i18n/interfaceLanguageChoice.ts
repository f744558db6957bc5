import { darwinEventBusService } from "../foundation/darwinEventBusService";
import { LocaleModule } from "../foundation/native/LocaleModule";
import { sharedStorageService } from "../foundation/storage/sharedStorageService";
import { i18n } from "./i18n";
import { inPickerOrder } from "./inPickerOrder";
import {
  INTERFACE_LANGUAGE_TAG_MAP,
  type InterfaceLanguageInfo,
  type InterfaceLanguageTag,
} from "./interfaceLanguages";
import { normalizeLanguageTag } from "./normalizeLanguageTag";

/**
 * The languages chosen so far, the one in force first. Only the main app writes
 * them. "locale" in front means the phone's language.
 */
const FOLLOWS_THE_PHONE = "locale";

export async function getStorageInterfaceLanguageTags(): Promise<string[]> {
  return (await sharedStorageService.getItem("interfaceLanguageTags")) ?? [];
}

export async function setStorageInterfaceLanguageTag(tag: string): Promise<void> {
  const others = (await getStorageInterfaceLanguageTags()).filter((each) => each !== tag);
  await sharedStorageService.setItem("interfaceLanguageTags", [tag, ...others]);
  await darwinEventBusService.emit("onInterfaceLanguageUpdate");
}

/** Every language as a picker lists them, the recent choices first. */
export async function getInterfaceLanguages(tags?: string[]): Promise<InterfaceLanguageInfo[]> {
  const recent = tags ?? (await getStorageInterfaceLanguageTags());
  const languages = Object.values(INTERFACE_LANGUAGE_TAG_MAP);
  return inPickerOrder(languages, recent[0] === FOLLOWS_THE_PHONE ? [] : recent);
}

export async function getSystemInterfaceLocale(): Promise<InterfaceLanguageTag> {
  const [first] = await LocaleModule.getLocales();
  return normalizeLanguageTag(first?.languageTag);
}

/** The chosen language, or the phone's as long as nobody has chosen. */
export async function getEffectiveInterfaceLocale(): Promise<InterfaceLanguageTag> {
  const [chosen] = await getStorageInterfaceLanguageTags();
  if (chosen && chosen !== FOLLOWS_THE_PHONE) return normalizeLanguageTag(chosen);
  return getSystemInterfaceLocale();
}

export async function changeInterfaceLanguageTag(tag: InterfaceLanguageTag): Promise<void> {
  await setStorageInterfaceLanguageTag(tag);
  await i18n.changeLanguage(tag);
}

/** What the keyboard shows: it leaves the phone's language to the main app. */
export async function getStoredInterfaceLocale(): Promise<InterfaceLanguageTag> {
  const [chosen] = await getStorageInterfaceLanguageTags();
  return normalizeLanguageTag(chosen);
}

export async function syncInterfaceLanguageTag(): Promise<void> {
  await i18n.changeLanguage(await getStoredInterfaceLocale());
}
