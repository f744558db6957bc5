import type { Grammar } from "./recogniserMessages";

/** Translations of English sentences, keyed by sentence and target language. */
const TRANSLATIONS: Record<string, Record<string, string>> = {
  "i'll be there in about ten minutes": {
    de: "Ich bin in etwa zehn Minuten da.",
    es: "Llegaré en unos diez minutos.",
    fr: "J'arrive dans une dizaine de minutes.",
    ja: "あと10分ほどで着きます。",
    "zh-CN": "我大约十分钟后到。",
  },
  "thank you very much": {
    de: "Vielen Dank.",
    es: "Muchas gracias.",
    fr: "Merci beaucoup.",
    ja: "どうもありがとうございます。",
    "zh-CN": "非常感谢。",
  },
  "good morning": {
    de: "Guten Morgen.",
    es: "Buenos días.",
    fr: "Bonjour.",
    ja: "おはようございます。",
    "zh-CN": "早上好。",
  },
  "how are you": {
    de: "Wie geht es dir?",
    es: "¿Cómo estás?",
    fr: "Comment vas-tu ?",
    ja: "お元気ですか。",
    "zh-CN": "你好吗？",
  },
  "see you tomorrow": {
    de: "Bis morgen.",
    es: "Hasta mañana.",
    fr: "À demain.",
    ja: "また明日。",
    "zh-CN": "明天见。",
  },
  "where is the station": {
    de: "Wo ist der Bahnhof?",
    es: "¿Dónde está la estación?",
    fr: "Où est la gare ?",
    ja: "駅はどこですか。",
    "zh-CN": "车站在哪里？",
  },
};

export const TRANSLATION_GRAMMAR: Grammar = {
  known: Object.keys(TRANSLATIONS),
  all: ["<known> +"],
};

/**
 * Translates the spoken sentences. Returns null if `TRANSLATIONS` doesn't contain all of them in
 * this language.
 */
export function translateSentences(words: string[], language: string): string | null {
  const languageKey = /^zh/i.test(language) ? language : (language.split("-")[0] ?? "");
  const translations: string[] = [];
  let remainingWords = words.join(" ");
  while (remainingWords) {
    const sentence = Object.keys(TRANSLATIONS).find((englishSentence) =>
      `${remainingWords} `.startsWith(`${englishSentence} `),
    );
    const text = sentence && TRANSLATIONS[sentence]?.[languageKey];
    if (!text) return null;
    translations.push(text);
    remainingWords = remainingWords.slice(sentence.length + 1);
  }
  return translations.join(/^(ja|zh)/.test(languageKey) ? "" : " ") || null;
}
