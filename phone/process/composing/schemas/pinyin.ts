import { createChinesePhrases } from "./chinesePhrases";
import type { RimeSchema } from "./RimeSchema";
import { toTraditionalChinese } from "./toTraditionalChinese";

const DICTIONARY_NAME = "talvoran_chinese";

/** Creates a pinyin schema that offers the Chinese characters of one region. */
function createPinyinSchema(
  id: string,
  conversionConfig: string,
  probe: RimeSchema["probe"],
): RimeSchema {
  return {
    id,
    translator: "script",
    filters: ["simplifier", "uniquifier"],
    speller: {
      alphabet: "zyxwvutsrqponmlkjihgfedcba",
      delimiter: " '",
      algebra: { __patch: ["pinyin:/abbreviation"] },
    },
    translation: { dictionary: DICTIONARY_NAME },
    createFiles: () => ({ [`${DICTIONARY_NAME}.dict.yaml`]: createDictionary() }),
    sections: {
      switches: [{ name: "converted", reset: 1 }],
      simplifier: { option_name: "converted", opencc_config: conversionConfig },
    },
    probe,
  };
}

/**
 * Creates a dictionary that adds everyday phrases to librime's own dictionary. librime determines
 * their pinyin itself.
 */
function createDictionary(): string {
  const header = {
    name: DICTIONARY_NAME,
    version: "1",
    sort: "by_weight",
    use_preset_vocabulary: true,
    import_tables: ["luna_pinyin"],
  };
  const rows = createChinesePhrases().map(({ text, weight }) => `${text}\t\t${weight}`);
  return `---\n${JSON.stringify(header, null, 1)}\n...\n${toTraditionalChinese(rows.join("\n"))}\n`;
}

export const SIMPLIFIED_PINYIN_SCHEMA = createPinyinSchema("zh_CN_pinyin_full", "t2s.json", [
  "women",
  "我们",
]);
export const TAIWAN_PINYIN_SCHEMA = createPinyinSchema("zh_TW_pinyin_full", "t2tw.json", [
  "women",
  "我們",
]);
