import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { getInputMethodByView } from "../../../../input-methods/inputMethods";

const isCode = (text: string) => /^[A-Z]{2}$/.test(text);

/** What the page switcher calls each input method: its short label, unless two would look alike. */
export function pageLabels(entries: readonly KeyboardAppEntry[]): (string | undefined)[] {
  const methods = entries.flatMap((entry, index) => {
    if (entry.type !== "ime") return [];
    const { locale, input_method } = entry;
    const shortLabel = getInputMethodByView(entry)?.shortLabel;
    return [{ index, locale, shortLabel, fallback: `${locale}/${input_method}` }];
  });
  const labels: (string | undefined)[] = entries.map(() => undefined);
  for (const { index, shortLabel, fallback } of methods) labels[index] = shortLabel ?? fallback;

  // Both scripts of Chinese by their own names.
  const pinyin = methods.filter(({ shortLabel }) => shortLabel === "拼");
  const simplified = pinyin.filter(({ locale }) => locale === "zh-CN");
  const traditional = pinyin.filter(({ locale }) => locale === "zh-TW" || locale === "zh-HK");
  if (simplified.length > 0 && traditional.length > 0) {
    for (const { index } of simplified) labels[index] = "简";
    for (const { index } of traditional) labels[index] = "繁";
  }

  // Regions of one language: "US" and "GB", not "EN" twice.
  for (const one of methods) {
    const [language, ...rest] = one.locale.split("-").filter(Boolean);
    const code = language?.toUpperCase() ?? "";
    if (!isCode(code) || one.shortLabel !== code || rest.length === 0) continue;
    const hasOther = methods.some(
      (other) =>
        other.shortLabel === code &&
        other.locale !== one.locale &&
        other.locale.split("-").filter(Boolean)[0] === language,
    );
    if (hasOther) labels[one.index] = rest.at(-1)?.toUpperCase();
  }
  return labels;
}
