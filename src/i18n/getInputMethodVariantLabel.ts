import { i18n, t } from "./i18n";

const CHINESE_LANGUAGE_TAGS = ["zh-CN", "zh-TW", "zh-HK"];

/**
 * Returns the displayed name of a keyboard layout. `text` is either the name or a translation key.
 * Translated names are in Chinese if the interface language is Chinese, and in English otherwise.
 */
export function getInputMethodVariantLabel(text?: string): string {
  if (!text || !i18n.exists(text)) return text ?? "";
  return t(text, { lng: CHINESE_LANGUAGE_TAGS.includes(i18n.language) ? i18n.language : "en" });
}
