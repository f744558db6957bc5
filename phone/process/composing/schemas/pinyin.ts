import type { Schema } from "./Schema";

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
    translation: { dictionary: "luna_pinyin" },
    sections: {
      switches: [{ name: "converted", reset: 1 }],
      simplifier: { option_name: "converted", opencc_config: conversion },
    },
    probe,
  };
}

export const SIMPLIFIED_PINYIN = pinyin("zh_CN_pinyin_full", "t2s.json", ["women", "我们"]);
export const TAIWAN_PINYIN = pinyin("zh_TW_pinyin_full", "t2tw.json", ["women", "我們"]);
