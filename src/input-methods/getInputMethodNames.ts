import type { KeyboardAppEntry } from "../foundation/native/stored/KeyboardSettings";
import { getInputMethodVariantLabel } from "../i18n/getInputMethodVariantLabel";
import { i18n, type t as translate } from "../i18n/i18n";
import { getInterfaceLanguage, isInterfaceLanguageTag } from "../i18n/interfaceLanguages";
import { getInputMethodByView, hasMultipleInputMethodVariants } from "./inputMethods";

const LANGUAGE_NAME_KEY_PREFIX = "language__language_name__";

/** Returns `locale` if there is a translated name for it, otherwise `language`. */
export const getLanguageNameTag = ({ locale, language }: { locale: string; language: string }) =>
  i18n.exists(LANGUAGE_NAME_KEY_PREFIX + locale) ? locale : language;

/**
 * Returns the displayed names of an input method: the name of its language and, if there are
 * several layouts for its locale, the name of the layout.
 */
export function getInputMethodNames(
  entry: Extract<KeyboardAppEntry, { type: "ime" }>,
  t: typeof translate,
): [string, string?] {
  const nameKey = LANGUAGE_NAME_KEY_PREFIX + getLanguageNameTag(entry);
  const inputMethod = getInputMethodByView(entry);
  const tag = [getLanguageNameTag(entry), entry.language].find(isInterfaceLanguageTag);
  const nativeName = tag ? getInterfaceLanguage(tag).label : inputMethod?.displayLanguage;
  const name = i18n.exists(nameKey) ? t(nameKey) : (nativeName ?? entry.locale);
  if (!hasMultipleInputMethodVariants(entry.locale)) return [name];
  return [name, getInputMethodVariantLabel(inputMethod?.displayVariant)];
}
