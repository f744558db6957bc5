import { sharedStorageService } from "../foundation/storage/sharedStorageService";
import { sortForLanguagePicker } from "./sortForLanguagePicker";

export interface TranslationLanguageInfo {
  tag: string;
  /** The server's code for this target language. */
  code: string;
  /** The language's name in the language itself. */
  label: string;
  en_label: string;
  base_lang: string;
}

/** Code, English name and native name of each target language. */
const TRANSLATION_LANGUAGES = [
  ["en-US", "English (US)", "English (US)"],
  ["en-GB", "English (UK)", "English (UK)"],
  ["en-AU", "English (AU)", "English (AU)"],
  ["en-CA", "English (CA)", "English (CA)"],
  ["zh-CN", "Simplified Chinese (Mainland China)", "简体中文（中国大陆）"],
  ["zh-HK", "Traditional Chinese (Hong Kong)", "繁體中文 (香港)"],
  ["zh-TW", "Traditional Chinese (Taiwan)", "繁體中文 (台灣)"],
  ["ar-EG", "Arabic (Egypt)", "العربية (مصر)"],
  ["ar-SA", "Arabic (Saudi Arabia)", "العربية (السعودية)"],
  ["fr-FR", "French (France)", "Français (France)"],
  ["fr-CA", "French (Canada)", "Français (Canada)"],
  ["nb", "Norwegian (Bokmål)", "Norsk bokmål"],
  ["pt-PT", "Portuguese (Portugal)", "Português (Portugal)"],
  ["pt-BR", "Portuguese (Brazil)", "Português (Brasil)"],
  ["es-MX", "Spanish (Mexico)", "Español (México)"],
  ["es-ES", "Spanish (Spain)", "Español (España)"],
  ["es-US", "Spanish (United States)", "Español (Estados Unidos)"],
  ["af", "Afrikaans", "Afrikaans"],
  ["sq", "Albanian", "shqip"],
  ["am", "Amharic", "አማርኛ"],
  ["hy", "Armenian", "հայերեն"],
  ["as", "Assamese", "অসমীয়া"],
  ["az", "Azerbaijani", "azərbaycan"],
  ["ba", "Bashkir", "башҡорт теле"],
  ["eu", "Basque", "euskara"],
  ["be", "Belarusian", "беларуская"],
  ["bn", "Bengali", "বাংলা"],
  ["bs", "Bosnian", "bosanski"],
  ["br", "Breton", "brezhoneg"],
  ["bg", "Bulgarian", "български"],
  ["my", "Burmese", "မြန်မာ"],
  ["ca", "Catalan", "català"],
  ["hr", "Croatian", "hrvatski"],
  ["cs", "Czech", "čeština"],
  ["da", "Danish", "dansk"],
  ["nl", "Dutch", "Nederlands"],
  ["et", "Estonian", "eesti"],
  ["fo", "Faroese", "føroyskt"],
  ["fi", "Finnish", "suomi"],
  ["gl", "Galician", "galego"],
  ["ka", "Georgian", "ქართული"],
  ["de", "German", "Deutsch"],
  ["el", "Greek", "Ελληνικά"],
  ["gu", "Gujarati", "ગુજરાતી"],
  ["ht", "Haitian Creole", "Haitian Creole"],
  ["ha", "Hausa", "Hausa"],
  ["haw", "Hawaiian", "ʻŌlelo Hawaiʻi"],
  ["he", "Hebrew", "עברית"],
  ["hi", "Hindi", "हिन्दी"],
  ["hu", "Hungarian", "magyar"],
  ["is", "Icelandic", "íslenska"],
  ["id", "Indonesian", "bahasa Indonesia"],
  ["it", "Italian", "italiano"],
  ["ja", "Japanese", "日本語"],
  ["jv", "Javanese", "Jawa"],
  ["kn", "Kannada", "ಕನ್ನಡ"],
  ["kk", "Kazakh", "қазақ тілі"],
  ["km", "Khmer", "ខ្មែរ"],
  ["ko", "Korean", "한국어"],
  ["lo", "Lao", "ລາວ"],
  ["la", "Latin", "Lingua latina"],
  ["lv", "Latvian", "latviešu"],
  ["ln", "Lingala", "lingála"],
  ["lt", "Lithuanian", "lietuvių"],
  ["lb", "Luxembourgish", "Lëtzebuergesch"],
  ["mk", "Macedonian", "македонски"],
  ["mg", "Malagasy", "Malagasy"],
  ["ms", "Malay", "bahasa Malaysia"],
  ["ml", "Malayalam", "മലയാളം"],
  ["mt", "Maltese", "Malti"],
  ["mr", "Marathi", "मराठी"],
  ["mn", "Mongolian", "монгол"],
  ["mi", "Māori", "Māori"],
  ["ne", "Nepali", "नेपाली"],
  ["nn", "Norwegian Nynorsk", "norsk nynorsk"],
  ["oc", "Occitan", "occitan"],
  ["ps", "Pashto", "پښتو"],
  ["fa", "Persian", "فارسی"],
  ["pl", "Polish", "polski"],
  ["pa", "Punjabi", "ਪੰਜਾਬੀ"],
  ["ro", "Romanian", "română"],
  ["ru", "Russian", "русский"],
  ["sa", "Sanskrit", "संस्कृत भाषा"],
  ["sr", "Serbian", "српски"],
  ["sn", "Shona", "chiShona"],
  ["sd", "Sindhi", "سنڌي"],
  ["si", "Sinhala", "සිංහල"],
  ["sk", "Slovak", "slovenčina"],
  ["sl", "Slovenian", "slovenščina"],
  ["so", "Somali", "Soomaali"],
  ["su", "Sundanese", "Basa Sunda"],
  ["sw", "Swahili", "Kiswahili"],
  ["sv", "Swedish", "svenska"],
  ["tl", "Tagalog", "Tagalog"],
  ["tg", "Tajik", "тоҷикӣ"],
  ["ta", "Tamil", "தமிழ்"],
  ["tt", "Tatar", "татар"],
  ["te", "Telugu", "తెలుగు"],
  ["th", "Thai", "ไทย"],
  ["bo", "Tibetan", "བོད་སྐད་"],
  ["tr", "Turkish", "Türkçe"],
  ["tk", "Turkmen", "türkmen dili"],
  ["uk", "Ukrainian", "українська"],
  ["ur", "Urdu", "اردو"],
  ["uz", "Uzbek", "o'zbek"],
  ["vi", "Vietnamese", "Tiếng Việt"],
  ["cy", "Welsh", "Cymraeg"],
  ["yi", "Yiddish", "ייִדיש"],
  ["yo", "Yoruba", "Èdè Yorùbá"],
] as const;

/** All target languages for translating dictations. */
export const SERVICE_LANGUAGE_LIST: readonly TranslationLanguageInfo[] = TRANSLATION_LANGUAGES.map(
  ([code, en_label, label]) => ({
    tag: code,
    code,
    label,
    en_label,
    base_lang: code.replace(/-.*/, ""),
  }),
);

const getLanguagesByPrefix = (prefix: string) =>
  SERVICE_LANGUAGE_LIST.filter(({ code }) => code.startsWith(prefix));

export const SERVICE_EN_LANGUAGE_LIST = getLanguagesByPrefix("en");
export const SERVICE_ZH_LANGUAGE_LIST = getLanguagesByPrefix("zh");
export const SERVICE_FR_LANGUAGE_LIST = getLanguagesByPrefix("fr");
export const SERVICE_ES_LANGUAGE_LIST = getLanguagesByPrefix("es");
export const SERVICE_PT_LANGUAGE_LIST = getLanguagesByPrefix("pt");

/**
 * Returns the target language with this code. Falls back to US English, even for "es" and "fr",
 * because the list contains these languages only with a region.
 */
export function getTranslationLanguage(code?: string): TranslationLanguageInfo {
  const found = SERVICE_LANGUAGE_LIST.find((language) => language.code === code);
  return found ?? (SERVICE_LANGUAGE_LIST[0] as TranslationLanguageInfo);
}

/**
 * Returns the target languages that the user has selected, the most recent one first. The list is
 * only used for sorting the language picker.
 */
export async function getStorageTranslationLanguageCodes(): Promise<string[]> {
  return (await sharedStorageService.getItem("translationLanguageCodes")) ?? [];
}

export async function setStorageTranslationLanguageCode(code: string): Promise<void> {
  const otherCodes = (await getStorageTranslationLanguageCodes()).filter(
    (storedCode) => storedCode !== code,
  );
  await sharedStorageService.setItem("translationLanguageCodes", [code, ...otherCodes]);
}

/**
 * Returns all target languages in the order of the language picker: recently selected languages
 * come first.
 */
export async function getTranslationLanguages(): Promise<TranslationLanguageInfo[]> {
  return sortForLanguagePicker(SERVICE_LANGUAGE_LIST, await getStorageTranslationLanguageCodes());
}
