import { expect, it } from "vitest";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { getPageLabels } from "./getPageLabels";

it.each([
  ["en-US qwerty", "EN"],
  ["en-US qwerty, de-DE qwertz", "EN DE"],
  ["es-ES qwerty", "ES"],
  ["es-ES qwerty, es-MX qwerty", "ES MX"],
  ["fr-CA qwerty, pt-PT qwerty, fr-FR azerty", "CA PT FR"],
  ["zh-CN pinyin_full", "拼"],
  // Two layouts of the same language have the same label.
  ["zh-CN pinyin_full, zh-CN pinyin_9key", "拼 拼"],
  ["zh-CN pinyin_full, zh-TW pinyin_full", "简 繁"],
  ["ja-JP kana_12key_flick, ko-KR dubeolsik", "あ 한"],
  ["sr-RS unknown", "sr-RS/unknown"],
])('the page tabs of the keyboards "%s" have the labels "%s"', (entryIds, expectedLabels) => {
  const inputMethodEntries = entryIds.split(", ").map((id): KeyboardAppEntry => {
    const [locale = "", input_method = ""] = id.split(" ");
    return { id, type: "ime", language: locale, locale, input_method };
  });
  expect(getPageLabels([{ id: "voice", type: "voice" }, ...inputMethodEntries])).toEqual([
    undefined,
    ...expectedLabels.split(" "),
  ]);
});
