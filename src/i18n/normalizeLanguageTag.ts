import {
  DEFAULT_INTERFACE_LANGUAGE_TAG,
  INTERFACE_LANGUAGE_TAGS,
  type InterfaceLanguageTag,
  isInterfaceLanguageTag,
} from "./interfaceLanguages";

/** Returns the interface language that best matches a language tag, such as the device's. */
export function normalizeLanguageTag(tag?: string | null): InterfaceLanguageTag {
  if (!tag) return DEFAULT_INTERFACE_LANGUAGE_TAG;
  const parts = tag.split("-");
  const language = parts[0] as string;
  // Ignore subtags between the language and the region, such as the script in "zh-Hant-TW".
  const candidate = parts.length > 2 ? `${language}-${parts.at(-1)}` : tag;
  if (isInterfaceLanguageTag(candidate)) return candidate;
  if (isInterfaceLanguageTag(language)) return language;
  return (
    INTERFACE_LANGUAGE_TAGS.find((interfaceTag) => interfaceTag.startsWith(language)) ??
    DEFAULT_INTERFACE_LANGUAGE_TAG
  );
}
