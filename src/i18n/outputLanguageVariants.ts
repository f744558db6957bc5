/**
 * A regional variant for dictated text, such as Brazilian Portuguese. The user selects one variant
 * per language.
 */
export interface OutputLanguageVariant {
  code: string;
  baseLanguage: string;
  language_name: string;
  local_name: string;
}

const OUTPUT_LANGUAGE_VARIANTS = [
  ["en-US", "English (US)", "English (United States)"],
  ["en-GB", "English (UK)", "English (United Kingdom)"],
  ["zh-CN", "Simplified Chinese (Mainland China)", "简体中文（中国大陆）"],
  ["zh-HK", "Traditional Chinese (Hong Kong)", "繁體中文 (香港)"],
  ["zh-TW", "Traditional Chinese (Taiwan)", "繁體中文 (台灣)"],
  ["es-MX", "Spanish (Mexico)", "Español (México)"],
  ["es-ES", "Spanish (Spain)", "Español (España)"],
  ["es-US", "Spanish (United States)", "Español (Estados Unidos)"],
  ["fr-FR", "French (France)", "Français (France)"],
  ["fr-CA", "French (Canada)", "Français (Canada)"],
  ["pt-PT", "Portuguese (Portugal)", "Português (Portugal)"],
  ["pt-BR", "Portuguese (Brazil)", "Português (Brasil)"],
] as const;

export const SUPPORTED_OUTPUT_LANGUAGE_VARIANTS: readonly OutputLanguageVariant[] =
  OUTPUT_LANGUAGE_VARIANTS.map(([code, language_name, local_name]) => ({
    code,
    baseLanguage: code.replace(/-.*/, ""),
    language_name,
    local_name,
  }));

const getVariantsOfLanguage = (language: string) =>
  SUPPORTED_OUTPUT_LANGUAGE_VARIANTS.filter(({ baseLanguage }) => baseLanguage === language);

export const EN_LANGUAGE_OPTIONS = getVariantsOfLanguage("en");
export const ZH_LANGUAGE_OPTIONS = getVariantsOfLanguage("zh");
export const ES_LANGUAGE_OPTIONS = getVariantsOfLanguage("es");
export const FR_LANGUAGE_OPTIONS = getVariantsOfLanguage("fr");
export const PT_LANGUAGE_OPTIONS = getVariantsOfLanguage("pt");

/** Returns the variant that matches the device's language tag, if any. */
export function matchSystemLanguageToOutputLanguage(
  tag: string,
  variants: readonly OutputLanguageVariant[],
): OutputLanguageVariant | undefined {
  const canonicalTag = canonicalizeLanguageTag(tag);
  const [language, , region, ...otherSubtags] = canonicalTag.split("-");
  const candidates = [canonicalTag];
  // Also look for the tag without its script, because operating systems may report "zh-Hant-TW"
  // instead of "zh-TW".
  if (region !== undefined && otherSubtags.length === 0)
    candidates.push(canonicalizeLanguageTag(`${language}-${region}`));
  return variants.find(({ code }) => candidates.includes(canonicalizeLanguageTag(code)));
}

function canonicalizeLanguageTag(tag: string): string {
  const cleanedTag = tag
    .trim()
    .replaceAll("_", "-")
    .replace(/-[ux](-.*)?$/i, "");
  try {
    return Intl.getCanonicalLocales(cleanedTag)[0] ?? cleanedTag;
  } catch {
    // Invalid tags can't be canonicalized.
    return cleanedTag;
  }
}
