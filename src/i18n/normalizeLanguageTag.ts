import {
  DEFAULT_INTERFACE_LANGUAGE_TAG,
  INTERFACE_LANGUAGE_TAGS,
  type InterfaceLanguageTag,
  isInterfaceLanguageTag,
} from "./interfaceLanguages";

/** The interface language for a tag from outside, such as the phone's own. */
export function normalizeLanguageTag(tag?: string | null): InterfaceLanguageTag {
  if (!tag) return DEFAULT_INTERFACE_LANGUAGE_TAG;
  const parts = tag.split("-");
  const language = parts[0] as string;
  // Whatever stands between language and region, mostly the script, decides nothing.
  const candidate = parts.length > 2 ? `${language}-${parts.at(-1)}` : tag;
  if (isInterfaceLanguageTag(candidate)) return candidate;
  if (isInterfaceLanguageTag(language)) return language;
  return (
    INTERFACE_LANGUAGE_TAGS.find((interfaceTag) => interfaceTag.startsWith(language)) ??
    DEFAULT_INTERFACE_LANGUAGE_TAG
  );
}
