import { readFileSync } from "node:fs";
import { SIMPLIFIED_PINYIN_SCHEMA } from "./pinyin";
import type { RimeSchema } from "./RimeSchema";
import { RIME_DATA_FOLDER } from "./sources";

export const SYLLABLES_FILE = "syllables.txt";

/**
 * Schema for typing pinyin with the digits of a phone keypad. The input contains letters where the
 * user has already chosen the spelling.
 */
export const NINE_KEY_SCHEMA: RimeSchema = {
  ...SIMPLIFIED_PINYIN_SCHEMA,
  id: "zh_CN_pinyin_9key",
  speller: {
    alphabet: "abcdefghijklmnopqrstuvwxyz23456789",
    delimiter: " '1",
    // Leave out abbreviated syllables. With digits, they make the conversion of long sentences slow
    // and don't improve the candidates.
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
    // Makes librime add comments to the candidates. They contain the letters that the digits stand
    // for.
    spelling_hints: 20,
    always_show_comments: true,
  },
  createFiles: () => ({
    ...SIMPLIFIED_PINYIN_SCHEMA.createFiles?.(),
    [SYLLABLES_FILE]: readSyllables().join("\n"),
  }),
  probe: ["64426", "你好"],
};

/** Returns all syllables in the dictionary except those without a vowel, such as "hm". */
function readSyllables(): string[] {
  const rows = readFileSync(`${RIME_DATA_FOLDER}/luna_pinyin.dict.yaml`, "utf8").matchAll(
    /^[^#\t\n]+\t([a-z ]+)/gm,
  );
  const codes = new Set([...rows].flatMap(([, code = ""]) => code.split(" ")));
  return [...codes].filter((code) => /[aeiouv]/.test(code)).sort();
}
