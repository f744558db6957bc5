export const DEFAULT_INTERFACE_LANGUAGE_TAG = "en";

/**
 * Tag, English name and native name of each interface language. The order matters: if neither a tag
 * such as "pt-AO" nor its language ("pt") is in the list, the app uses the first regional variant
 * of that language.
 */
const INTERFACE_LANGUAGES = [
  ["en", "English", "English"],
  ["am", "Amharic", "አማርኛ"],
  ["ar-EG", "Arabic (Egypt)", "العربية (مصر)"],
  ["ar-SA", "Arabic (Saudi Arabia)", "العربية (السعودية)"],
  ["bg", "Bulgarian", "български"],
  ["bn", "Bengali", "বাংলা"],
  ["ca", "Catalan", "català"],
  ["cs", "Czech", "čeština"],
  ["da", "Danish", "dansk"],
  ["de", "German", "Deutsch"],
  ["el", "Greek", "Ελληνικά"],
  ["en-GB", "English (UK)", "English (United Kingdom)"],
  ["en-US", "English (US)", "English (United States)"],
  ["es-MX", "Spanish (Mexico)", "Español (México)"],
  ["es", "Spanish (Spain)", "Español (España)"],
  ["et", "Estonian", "eesti"],
  ["fa", "Persian", "فارسی"],
  ["fi", "Finnish", "suomi"],
  ["fr-CA", "French (Canada)", "Français (Canada)"],
  ["fr", "French (France)", "Français (France)"],
  ["gu", "Gujarati", "ગુજરાતી"],
  ["he", "Hebrew", "עברית"],
  ["hi", "Hindi", "हिन्दी"],
  ["hr", "Croatian", "hrvatski"],
  ["hy", "Armenian", "հայերեն"],
  ["hu", "Hungarian", "magyar"],
  ["id", "Indonesian", "bahasa Indonesia"],
  ["it", "Italian", "italiano"],
  ["ja", "Japanese", "日本語"],
  ["kn", "Kannada", "ಕನ್ನಡ"],
  ["ko", "Korean", "한국어"],
  ["lt", "Lithuanian", "lietuvių"],
  ["lv", "Latvian", "latviešu"],
  ["ml", "Malayalam", "മലയാളം"],
  ["mr", "Marathi", "मराठी"],
  ["ms", "Malay", "bahasa Malaysia"],
  ["nb", "Norwegian (Bokmål)", "Norsk bokmål"],
  ["nl", "Dutch", "Nederlands"],
  ["pl", "Polish", "polski"],
  ["pt-BR", "Portuguese (Brazil)", "Português (Brasil)"],
  ["pt-PT", "Portuguese (Portugal)", "Português (Portugal)"],
  ["ro", "Romanian", "română"],
  ["ru", "Russian", "русский"],
  ["sk", "Slovak", "slovenčina"],
  ["sl", "Slovenian", "slovenščina"],
  ["sr", "Serbian", "српски"],
  ["sv", "Swedish", "svenska"],
  ["sw", "Swahili", "Kiswahili"],
  ["ta", "Tamil", "தமிழ்"],
  ["te", "Telugu", "తెలుగు"],
  ["th", "Thai", "ไทย"],
  ["tr", "Turkish", "Türkçe"],
  ["uk", "Ukrainian", "українська"],
  ["ur", "Urdu", "اردو"],
  ["vi", "Vietnamese", "Tiếng Việt"],
  ["zh-CN", "Simplified Chinese (Mainland China)", "简体中文（中国大陆）"],
  ["zh-HK", "Traditional Chinese (Hong Kong)", "繁體中文 (香港)"],
  ["zh-TW", "Traditional Chinese (Taiwan)", "繁體中文 (台灣)"],
] as const;

export type InterfaceLanguageTag = (typeof INTERFACE_LANGUAGES)[number][0];

export interface InterfaceLanguageInfo {
  tag: InterfaceLanguageTag;
  code: InterfaceLanguageTag;
  /** The language's name in the language itself. */
  label: string;
  en_label: string;
}

export const INTERFACE_LANGUAGE_TAG_MAP = Object.fromEntries(
  INTERFACE_LANGUAGES.map(([tag, en_label, label]) => [tag, { tag, code: tag, label, en_label }]),
) as Record<InterfaceLanguageTag, InterfaceLanguageInfo>;

export const INTERFACE_LANGUAGE_TAGS = INTERFACE_LANGUAGES.map(([tag]) => tag);

export function isInterfaceLanguageTag(text: string): text is InterfaceLanguageTag {
  return Object.hasOwn(INTERFACE_LANGUAGE_TAG_MAP, text);
}

export function getInterfaceLanguage(tag?: string): InterfaceLanguageInfo {
  const supportedTag = tag && isInterfaceLanguageTag(tag) ? tag : DEFAULT_INTERFACE_LANGUAGE_TAG;
  return { ...INTERFACE_LANGUAGE_TAG_MAP[supportedTag] };
}
