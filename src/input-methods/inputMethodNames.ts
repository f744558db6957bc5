import type { KeyboardAppEntry } from "../foundation/native/stored/KeyboardSettings";
import { getInputMethodVariantLabel } from "../i18n/getInputMethodVariantLabel";
import { i18n, type t as translate } from "../i18n/i18n";
import { getInterfaceLanguage, isInterfaceLanguageTag } from "../i18n/interfaceLanguages";
import { getInputMethodByView, hasMultipleInputMethodVariants } from "./inputMethods";

const PREFIX = "language__language_name__";

/** The tag under which the tables have a language: of its region, or of all regions. */
export const languageTagOf = ({ locale, language }: { locale: string; language: string }) =>
  i18n.exists(PREFIX + locale) ? locale : language;

/** The language that is typed, and which of several ways to type it. */
export function inputMethodNames(
  entry: Extract<KeyboardAppEntry, { type: "ime" }>,
  t: typeof translate,
): [string, string?] {
  const key = PREFIX + languageTagOf(entry);
  const method = getInputMethodByView(entry);
  const tag = [languageTagOf(entry), entry.language].find(isInterfaceLanguageTag);
  const ownName = tag ? getInterfaceLanguage(tag).label : method?.displayLanguage;
  const name = i18n.exists(key) ? t(key) : (ownName ?? entry.locale);
  if (!hasMultipleInputMethodVariants(entry.locale)) return [name];
  return [name, getInputMethodVariantLabel(method?.displayVariant)];
}
