import { readFileSync } from "node:fs";
import { SIMPLIFIED_PINYIN_SCHEMA } from "./pinyin";
import type { RimeSchema } from "./RimeSchema";
import { RIME_DATA_FOLDER } from "./sources";

export const SYLLABLES_FILE = "syllables.txt";

/** Pinyin with the keypad's digits; letters among them fix a beginning. */
export const NINE_KEY_SCHEMA: RimeSchema = {
  ...SIMPLIFIED_PINYIN_SCHEMA,
  id: "zh_CN_pinyin_9key",
  speller: {
    alphabet: "abcdefghijklmnopqrstuvwxyz23456789",
    delimiter: " '1",
    // No abbreviated syllables: with digits they make a long sentence slow, and words no better.
    algebra: [
      "erase/^xx$/",
      "derive/^([a-z])([a-z]+)$/$1\\U$2/",
      "derive/^([zcs]h)([a-z]+)$/$1\\U$2/",
      "derive/^([a-z]+)$/\\U$1/",
      "xlit/ABCDEFGHIJKLMNOPQRSTUVWXYZ/22233344455566677778889999/",
    ],
  },
  translation: {
    ...SIMPLIFIED_PINYIN_SCHEMA.translation,
    // The comments tell which letters the digits stand for.
    spelling_hints: 20,
    always_show_comments: true,
  },
  createFiles: () => ({
    ...SIMPLIFIED_PINYIN_SCHEMA.createFiles?.(),
    [SYLLABLES_FILE]: readSyllables().join("\n"),
  }),
  probe: ["64426", "你好"],
};

/** Every syllable that the dictionary knows, but for mere sounds such as "hm". */
function readSyllables(): string[] {
  const rows = readFileSync(`${RIME_DATA_FOLDER}/luna_pinyin.dict.yaml`, "utf8").matchAll(
    /^[^#\t\n]+\t([a-z ]+)/gm,
  );
  const codes = new Set([...rows].flatMap(([, code = ""]) => code.split(" ")));
  return [...codes].filter((code) => /[aeiouv]/.test(code)).sort();
}
