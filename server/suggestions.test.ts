import { expect, it } from "vitest";
import { getSuggestions } from "./suggestions";

it.each([
  ["nihao", "zh-CN", "pinyin_full", ["你好", "你好吗"]],
  ["64426", "zh-CN", "pinyin_9key", ["你好", "你好吗"]],
  ["dkssud", "ko-KR", "dubeolsik", ["안녕", "안녕하세요"]],
  ["おはよ", "ja-JP", "kana", ["おはよう", "おはようございます"]],
  ["xyz", "en-US", "qwerty", []],
  ["to", "constructor", "qwerty", []],
])(
  "typing %s (locale %s, input method %s) suggests the words %j",
  (input, locale, method, words) => {
    expect(getSuggestions(input, locale, method).candidates.map(({ text }) => text)).toEqual(words);
  },
);
