import type { InterfaceLanguageInfo } from "../../../../i18n/interfaceLanguages";
import { getLanguageNameTag } from "../../../../input-methods/getInputMethodNames";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import { getAllInputMethods } from "../../../../input-methods/inputMethods";
import type { LanguageListItem } from "../languages/LanguageListItem";

/** A language with its input methods. */
export interface InputMethodGroup extends LanguageListItem {
  methods: InputMethod[];
}

/**
 * Groups all input methods by language. The groups are in the order of the interface languages, or
 * of the input methods if the interface languages haven't loaded yet.
 */
export function groupInputMethods(
  languages: InterfaceLanguageInfo[],
  installedIds: ReadonlySet<string>,
): InputMethodGroup[] {
  const allMethods = getAllInputMethods();
  const locales = [...new Set(allMethods.map(({ locale }) => locale))];
  const groups = locales.map((code): InputMethodGroup => {
    const methods = allMethods.filter(({ locale }) => locale === code);
    const [{ language, displayLanguage }] = methods as [InputMethod];
    const languageTag = getLanguageNameTag({ locale: code, language });
    const languageInfo =
      languages.find(({ tag }) => tag === languageTag) ??
      languages.find(({ tag }) => tag === language);
    const isSelected = methods.some(({ id }) => installedIds.has(id));
    return {
      tag: languageInfo?.tag ?? languageTag,
      code,
      label: languageInfo?.label ?? displayLanguage,
      en_label: languageInfo?.en_label ?? displayLanguage,
      isSelected,
      // If a language has several input methods, it stays selectable, so that the user can replace
      // the installed one.
      isSelectable: methods.length > 1 || !isSelected,
      methods,
    };
  });
  if (languages.length === 0) return groups;
  return languages.flatMap(({ tag }) => groups.filter((group) => group.tag === tag));
}
