import { i18n, t } from "./i18n";

const CHINESE_LANGUAGE_TAGS = ["zh-CN", "zh-TW", "zh-HK"];

/**
 * Returns the name of a keyboard layout. `text` is either the name itself or its translation key.
 * Translated names are Chinese if the interface language is Chinese, otherwise English.
 */
export function getInputMethodVariantLabel(text?: string): string {
  if (!text || !i18n.exists(text)) return text ?? "";
  return t(text, { lng: CHINESE_LANGUAGE_TAGS.includes(i18n.language) ? i18n.language : "en" });
}
