import { chinesePhrases } from "./chinesePhrases";
import type { Schema } from "./Schema";
import { toTraditional } from "./toTraditional";

const DICTIONARY = "talvoran_chinese";

/** Chinese by its sounds, in the characters of one region. */
function pinyin(id: string, conversion: string, probe: Schema["probe"]): Schema {
  return {
    id,
    translator: "script",
    filters: ["simplifier", "uniquifier"],
    speller: {
      alphabet: "zyxwvutsrqponmlkjihgfedcba",
      delimiter: " '",
      algebra: { __patch: ["pinyin:/abbreviation"] },
    },
    translation: { dictionary: DICTIONARY },
    files: () => ({ [`${DICTIONARY}.dict.yaml`]: dictionary() }),
    sections: {
      switches: [{ name: "converted", reset: 1 }],
      simplifier: { option_name: "converted", opencc_config: conversion },
    },
    probe,
  };
}

/** librime's own, with phrases; it finds out their sounds itself. */
function dictionary(): string {
  const head = {
    name: DICTIONARY,
    version: "1",
    sort: "by_weight",
    use_preset_vocabulary: true,
    import_tables: ["luna_pinyin"],
  };
  const rows = chinesePhrases().map(({ text, weight }) => `${text}\t\t${weight}`);
  return `---\n${JSON.stringify(head, null, 1)}\n...\n${toTraditional(rows.join("\n"))}\n`;
}

export const SIMPLIFIED_PINYIN = pinyin("zh_CN_pinyin_full", "t2s.json", ["women", "我们"]);
export const TAIWAN_PINYIN = pinyin("zh_TW_pinyin_full", "t2tw.json", ["women", "我們"]);
