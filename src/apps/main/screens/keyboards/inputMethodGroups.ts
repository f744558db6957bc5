import type { InterfaceLanguageInfo } from "../../../../i18n/interfaceLanguages";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import { languageTagOf } from "../../../../input-methods/inputMethodNames";
import { getAllInputMethods } from "../../../../input-methods/inputMethods";
import type { LanguageListItem } from "../languages/LanguageListItem";

/** A language that can be typed, with the ways to do it. */
export interface InputMethodGroup extends LanguageListItem {
  methods: InputMethod[];
}

/** In the order of the interface's languages; while these are unknown, in that of the input methods. */
export function inputMethodGroups(
  languages: InterfaceLanguageInfo[],
  installed: ReadonlySet<string>,
): InputMethodGroup[] {
  const all = getAllInputMethods();
  const locales = [...new Set(all.map(({ locale }) => locale))];
  const groups = locales.map((code): InputMethodGroup => {
    const methods = all.filter(({ locale }) => locale === code);
    const [{ language, displayLanguage }] = methods as [InputMethod];
    const key = languageTagOf({ locale: code, language });
    const row =
      languages.find(({ tag }) => tag === key) ?? languages.find(({ tag }) => tag === language);
    const isSelected = methods.some(({ id }) => installed.has(id));
    return {
      tag: row?.tag ?? key,
      code,
      label: row?.label ?? displayLanguage,
      en_label: row?.en_label ?? displayLanguage,
      isSelected,
      // Another variant can take its place.
      isSelectable: methods.length > 1 || !isSelected,
      methods,
    };
  });
  if (languages.length === 0) return groups;
  return languages.flatMap(({ tag }) => groups.filter((group) => group.tag === tag));
}
