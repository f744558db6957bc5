import type { GridLayoutView, InputMethod, KeyDefinition, KeyRecord } from "../InputMethod";
import { COMPOSING_BEHAVIORS } from "../layout/composingBehaviors";
import { bottomRow } from "../layout/functionKeys";
import { grid } from "../layout/grid";
import { BACKSPACE, direct, labelled, RETURN, switchView } from "../layout/gridKeys";
import { composing } from "../layout/identity";
import { letterRows } from "../layout/letterRows";
import { createNumericLayout, createSymbolLayout } from "../layout/secondaryLayouts";
import { variants } from "../layout/texts";

const KEYS: Record<string, KeyRecord> = {
  "→": { type: "cursorRight", label: "→" },
  "↺": { type: "rotateCounterClockwise", label: "↺" },
  "↻": { type: "rotateClockwise", label: "↻" },
  "⌫": BACKSPACE,
  空白: { type: "space", label: "空白" },
  "⏎": RETURN,
  "a/A": { type: "toggleCase", label: "a/A", lockSwipeWhilePressed: true },
  "◂ABC": switchView("english12key", "ABC"),
  "◂☆123": switchView("numeric", "☆123"),
  "◂あいう": switchView("alpha", "あいう"),
  "^_^": {
    type: "character",
    value: "^_^",
    lockSwipeWhilePressed: true,
    props: { directInsert: true, labelStyle: { fontSize: 18 } },
    // Turns the last kana through its forms.
    compositionOverride: { type: "keyCode", value: "0xffd5", label: "ﾞ˚", subtitle: "小" },
  },
};

/**
 * A word of the picture that names no key above is a character key: it types
 * the first character when the finger stays, and the others when it leaves to
 * the left, up, right and down.
 */
function flickView(
  picture: string,
  toKey: (word: string) => KeyDefinition,
  toEntry: (character: string) => KeyDefinition = (character) => character,
): GridLayoutView {
  const flickPress: GridLayoutView["flickPress"] = {};
  const view = grid(picture, (word) => {
    const named = KEYS[word];
    if (named) return named;
    const key = toKey(word);
    const [center = "", left, top, right, bottom] = [...word].map(toEntry);
    flickPress[typeof key === "string" ? key : (key.value ?? "")] = {
      center,
      left,
      top,
      right,
      bottom,
    };
    return key;
  });
  return { ...view, columnGap: 8, rowGap: 8, flickPress };
}

const MARKS: KeyRecord = {
  type: "character",
  value: "、",
  label: "､｡?!",
  props: { directInsert: true, labelStyle: { fontSize: 19 } },
};

const KANA_VIEW = flickView(
  `
  →     あいうえお  かきくけこ  さしすせそ  ⌫
  ↺     たちつてと  なにぬねの  はひふへほ  空白
  ◂ABC  まみむめも  や「ゆ」よ  らりるれろ  ⏎
  ◂ABC  ^_^         わをんー    、。？！    ⏎
  `,
  ([kana = ""]) => (kana === "、" ? MARKS : kana),
  (character) => ("「」、。？！".includes(character) ? direct(character) : character),
);

const LATIN_VIEW = flickView(
  `
  →       @#/&_  ABC   DEF   ⌫
  ↺       GHI    JKL   MNO   空白
  ◂☆123  PQRS   TUV   WXYZ  ⏎
  ◂☆123  a/A    '"()  .,?!  ⏎
  `,
  (word) => labelled(word.charAt(0).toLowerCase(), word),
  (character) => ({ type: "character", value: character.toLowerCase(), label: character }),
);

const DIGIT_VIEW = flickView(
  `
  ↻         1☆♪→  2¥$€  3%°#  ⌫
  ↺         4○＊・  5+×÷  6<=>  空白
  ◂あいう  7「」:  8〒々〆  9^|\\  ⏎
  ◂あいう  ()[]  0〜…   .,-/  ⏎
  `,
  (word) => {
    const [first = "", ...others] = word;
    if (first === "(" || first === ".") return labelled(first, word);
    return { ...labelled(first, first), subtitle: others.join("") };
  },
);

const VIEWS = ["alpha", "english12key", "numeric"];

export const japanese12KeyInputMethod: InputMethod = {
  ...composing("ja-JP", "kana_12key_flick"),
  shortLabel: "あ",
  displayLanguage: "Japanese",
  displayVariant: "12-Key",
  layout: {
    views: {
      alpha: { ...KANA_VIEW, longPressVariantUsesRime: true },
      english12key: LATIN_VIEW,
      numeric: DIGIT_VIEW,
    },
  },
  behaviors: {
    ...COMPOSING_BEHAVIORS,
    disablePopupInViews: VIEWS,
    enableConsecutiveTap: true,
    quickSwipeFlickViews: VIEWS,
  },
};

/** Not offered yet. */
export const japaneseInputMethod: InputMethod = {
  ...composing("ja-JP", "romaji"),
  shortLabel: "日",
  displayLanguage: "Japanese",
  displayVariant: "Romaji",
  layout: {
    views: {
      alpha: {
        rows: [
          ...letterRows(["q w e r t y u i o p", "a s d f g h j k l -", "z x c v b n m"]),
          bottomRow("numeric", "123", 1.5, 1.8),
        ],
        longPress: variants({ a: "ぁ", i: "ぃ", u: "ぅ ー", e: "ぇ", o: "ぉ", n: "ん", p: "ー" }),
        longPressVariantUsesRime: true,
      },
      numeric: createNumericLayout(),
      symbol: createSymbolLayout({ secondRowTail: "¥ € £ ・" }),
    },
  },
  behaviors: COMPOSING_BEHAVIORS,
};
