import type { GridLayoutView, InputMethod, KeyDefinition, KeyRecord } from "../InputMethod";
import { COMPOSING_BEHAVIORS } from "../layout/composingBehaviors";
import { createBottomRow } from "../layout/functionKeys";
import {
  BACKSPACE_KEY,
  createDirectInsertKey,
  createLabelledKey,
  createSwitchViewKey,
  RETURN_KEY,
} from "../layout/gridKeys";
import { createInputMethodIdentityWithEngine } from "../layout/inputMethodIdentity";
import { createLetterRows } from "../layout/letterRows";
import { parseLongPressTable } from "../layout/parseCharacters";
import { parseGridTemplate } from "../layout/parseGridTemplate";
import { createNumericLayout, createSymbolLayout } from "../layout/secondaryLayouts";

const FUNCTION_KEYS: Record<string, KeyRecord> = {
  "→": { type: "cursorRight", label: "→" },
  "↺": { type: "rotateCounterClockwise", label: "↺" },
  "↻": { type: "rotateClockwise", label: "↻" },
  "⌫": BACKSPACE_KEY,
  空白: { type: "space", label: "空白" },
  "⏎": RETURN_KEY,
  "a/A": { type: "toggleCase", label: "a/A", lockSwipeWhilePressed: true },
  "◂ABC": createSwitchViewKey("english12key", "ABC"),
  "◂☆123": createSwitchViewKey("numeric", "☆123"),
  "◂あいう": createSwitchViewKey("alpha", "あいう"),
  "^_^": {
    type: "character",
    value: "^_^",
    lockSwipeWhilePressed: true,
    props: { directInsert: true, labelStyle: { fontSize: 18 } },
    // While there is composing text, this key changes the last kana to its next form, such as the
    // voiced or the small one.
    compositionOverride: { type: "keyCode", value: "0xffd5", label: "ﾞ˚", subtitle: "小" },
  },
};

/**
 * Creates a layout from a template in which each word is a key. Words in `FUNCTION_KEYS` are
 * function keys. All other words are character keys: a tap types the first character, and a flick
 * to the left, up, right or down types one of the others.
 */
function createFlickView(
  template: string,
  toKey: (token: string) => KeyDefinition,
  toFlickEntry: (character: string) => KeyDefinition = (character) => character,
): GridLayoutView {
  const flickPress: GridLayoutView["flickPress"] = {};
  const view = parseGridTemplate(template, (token) => {
    const functionKey = FUNCTION_KEYS[token];
    if (functionKey) return functionKey;
    const key = toKey(token);
    const [center = "", left, top, right, bottom] = [...token].map(toFlickEntry);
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

const PUNCTUATION_KEY: KeyRecord = {
  type: "character",
  value: "、",
  label: "､｡?!",
  props: { directInsert: true, labelStyle: { fontSize: 19 } },
};

const KANA_VIEW = createFlickView(
  `
  →     あいうえお  かきくけこ  さしすせそ  ⌫
  ↺     たちつてと  なにぬねの  はひふへほ  空白
  ◂ABC  まみむめも  や「ゆ」よ  らりるれろ  ⏎
  ◂ABC  ^_^         わをんー    、。？！    ⏎
  `,
  ([kana = ""]) => (kana === "、" ? PUNCTUATION_KEY : kana),
  (character) =>
    "「」、。？！".includes(character) ? createDirectInsertKey(character) : character,
);

const LATIN_VIEW = createFlickView(
  `
  →       @#/&_  ABC   DEF   ⌫
  ↺       GHI    JKL   MNO   空白
  ◂☆123  PQRS   TUV   WXYZ  ⏎
  ◂☆123  a/A    '"()  .,?!  ⏎
  `,
  (token) => createLabelledKey(token.charAt(0).toLowerCase(), token),
  (character) => ({ type: "character", value: character.toLowerCase(), label: character }),
);

const DIGIT_VIEW = createFlickView(
  `
  ↻         1☆♪→  2¥$€  3%°#  ⌫
  ↺         4○＊・  5+×÷  6<=>  空白
  ◂あいう  7「」:  8〒々〆  9^|\\  ⏎
  ◂あいう  ()[]  0〜…   .,-/  ⏎
  `,
  (token) => {
    const [first = "", ...others] = token;
    if (first === "(" || first === ".") return createLabelledKey(first, token);
    return { ...createLabelledKey(first, first), subtitle: others.join("") };
  },
);

const FLICK_VIEW_NAMES = ["alpha", "english12key", "numeric"];

export const japanese12KeyInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("ja-JP", "kana_12key_flick"),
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
    disablePopupInViews: FLICK_VIEW_NAMES,
    enableConsecutiveTap: true,
    quickSwipeFlickViews: FLICK_VIEW_NAMES,
  },
};

/** Users can't select this input method yet, because it isn't in the list in `inputMethods.ts`. */
export const japaneseInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("ja-JP", "romaji"),
  shortLabel: "日",
  displayLanguage: "Japanese",
  displayVariant: "Romaji",
  layout: {
    views: {
      alpha: {
        rows: [
          ...createLetterRows(["q w e r t y u i o p", "a s d f g h j k l -", "z x c v b n m"]),
          createBottomRow("numeric", "123", 1.5, 1.8),
        ],
        longPress: parseLongPressTable({
          a: "ぁ",
          i: "ぃ",
          u: "ぅ ー",
          e: "ぇ",
          o: "ぉ",
          n: "ん",
          p: "ー",
        }),
        longPressVariantUsesRime: true,
      },
      numeric: createNumericLayout(),
      symbol: createSymbolLayout({ secondRowTail: "¥ € £ ・" }),
    },
  },
  behaviors: COMPOSING_BEHAVIORS,
};
