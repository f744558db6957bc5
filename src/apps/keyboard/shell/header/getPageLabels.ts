import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { getInputMethodByView } from "../../../../input-methods/inputMethods";

const isLanguageCode = (text: string) => /^[A-Z]{2}$/.test(text);

/**
 * Returns the label of each page in the page switcher. This is the input method's short label, or a
 * more specific one if several languages or regions share it.
 */
export function getPageLabels(entries: readonly KeyboardAppEntry[]): (string | undefined)[] {
  const inputMethods = entries.flatMap((entry, index) => {
    if (entry.type !== "ime") return [];
    const { locale, input_method } = entry;
    const shortLabel = getInputMethodByView(entry)?.shortLabel;
    return [{ index, locale, shortLabel, fallback: `${locale}/${input_method}` }];
  });
  const labels: (string | undefined)[] = entries.map(() => undefined);
  for (const { index, shortLabel, fallback } of inputMethods)
    labels[index] = shortLabel ?? fallback;

  // The pinyin keyboards for Simplified and Traditional Chinese have the same short label. If the
  // user has both, the labels name the script instead.
  const pinyin = inputMethods.filter(({ shortLabel }) => shortLabel === "拼");
  const simplified = pinyin.filter(({ locale }) => locale === "zh-CN");
  const traditional = pinyin.filter(({ locale }) => locale === "zh-TW" || locale === "zh-HK");
  if (simplified.length > 0 && traditional.length > 0) {
    for (const { index } of simplified) labels[index] = "简";
    for (const { index } of traditional) labels[index] = "繁";
  }

  // Regional variants of a language have the same short label, such as "EN". If the user has
  // several, the labels name the region instead, such as "US" and "GB".
  for (const method of inputMethods) {
    const [language, ...subtags] = method.locale.split("-").filter(Boolean);
    const languageCode = language?.toUpperCase() ?? "";
    if (!isLanguageCode(languageCode) || method.shortLabel !== languageCode || subtags.length === 0)
      continue;
    const hasOtherRegion = inputMethods.some(
      (other) =>
        other.shortLabel === languageCode &&
        other.locale !== method.locale &&
        other.locale.split("-").filter(Boolean)[0] === language,
    );
    if (hasOtherRegion) labels[method.index] = subtags.at(-1)?.toUpperCase();
  }
  return labels;
}
