import { i18n, t } from "./i18n";

const CHINESE_LANGUAGE_TAGS = ["zh-CN", "zh-TW", "zh-HK"];

/**
 * The name of a keyboard layout, given as it is or by its key. These names are
 * Chinese for those who read Chinese, and English for everyone else.
 */
export function getInputMethodVariantLabel(text?: string): string {
  if (!text || !i18n.exists(text)) return text ?? "";
  return t(text, { lng: CHINESE_LANGUAGE_TAGS.includes(i18n.language) ? i18n.language : "en" });
}
