import type { FlickSet, GridLayoutView, InputMethod, KeyRecord } from "../InputMethod";
import { COMPOSING_BEHAVIORS } from "../layout/composingBehaviors";
import {
  BACKSPACE_KEY,
  createDirectInsertKey,
  createLabelledKey,
  createSwitchViewKey,
  RETURN_KEY,
} from "../layout/gridKeys";
import { createInputMethodIdentityWithEngine } from "../layout/inputMethodIdentity";
import { parseCharacters } from "../layout/parseCharacters";
import { parseGridTemplate } from "../layout/parseGridTemplate";
import {
  CHINESE_NUMERIC_LAYOUT,
  CHINESE_PINYIN_LAYOUT,
  CHINESE_SYMBOL_LAYOUT,
} from "./chineseLayouts";

export const chinesePinyinInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("zh-CN", "pinyin_full"),
  shortLabel: "拼",
  displayLanguage: "Chinese Simplified",
  displayVariant: "input_method__display_variant__pinyin_qwerty",
  layout: {
    views: {
      alpha: CHINESE_PINYIN_LAYOUT,
      numeric: CHINESE_NUMERIC_LAYOUT,
      symbol: CHINESE_SYMBOL_LAYOUT,
    },
  },
  behaviors: { ...COMPOSING_BEHAVIORS, compositionCandidateAdaptiveLayout: true },
};

const FUNCTION_KEYS: Record<string, KeyRecord> = {
  "@#.": { ...createLabelledKey("1", "@#."), compositionOverride: createLabelledKey("1", "'词") },
  符号: createSwitchViewKey("symbol", "符号"),
  "123": createSwitchViewKey("numericGrid", "123"),
  返回: createSwitchViewKey("alpha", "返回"),
  "⌫": BACKSPACE_KEY,
  空格: { type: "space", label: "空格" },
  拼: { type: "space" },
  换行: { type: "newline", label: "换行", props: { composingLabel: "重输" } },
  "⏎": RETURN_KEY,
};

/** Letters on the keys 2 to 9, as on a phone keypad. */
const LETTER_GROUPS = parseCharacters("ABC DEF GHI JKL MNO PQRS TUV WXYZ");

const getKeypadDigit = (letters: string): string => String(LETTER_GROUPS.indexOf(letters) + 2);

const LETTER_VIEW: GridLayoutView = {
  ...parseGridTemplate(
    `
    ☰     @#.   ABC  DEF   ⌫
    ☰     GHI   JKL  MNO   换行
    ☰     PQRS  TUV  WXYZ  ⏎
    符号  123   拼   拼    ⏎
    `,
    (token) =>
      FUNCTION_KEYS[token] ??
      createPanelKey(token, "， 。 ？ ！ … ： 、 ～") ??
      createLabelledKey(getKeypadDigit(token), token),
  ),
  rowGap: 8,
  longPressVariantUsesRime: true,
  flickPress: {
    "1": {
      center: createLabelledKey("1", "@#"),
      left: createDirectInsertKey("@"),
      top: createDirectInsertKey("#"),
      right: createDirectInsertKey("."),
    },
    ...Object.fromEntries(
      LETTER_GROUPS.map((letters) => [getKeypadDigit(letters), chinese9KeyLetterFlick(letters)]),
    ),
  },
};

const DIGIT_VIEW: GridLayoutView = {
  ...parseGridTemplate(
    `
    ☰     1     2  3  ⌫
    ☰     4     5  6  空格
    ☰     7     8  9  ⏎
    符号  返回  0  .  ⏎
    `,
    (token) => FUNCTION_KEYS[token] ?? createPanelKey(token, "@ % - + × / = :") ?? token,
  ),
  rowGap: 8,
};

function createPanelKey(token: string, symbols: string): KeyRecord | undefined {
  if (token !== "☰") return undefined;
  return { type: "composerPanel", props: { symbols: parseCharacters(symbols) } };
}

/**
 * Returns the characters of a key on the nine-key layout. A tap types the digit, which the engine
 * interprets as any of the key's letters. A flick types a single letter.
 */
function chinese9KeyLetterFlick(letters: string): FlickSet {
  const [left, top, right, bottom] = [...letters].map((letter) =>
    createLabelledKey(letter.toLowerCase(), letter),
  );
  return { center: createLabelledKey(getKeypadDigit(letters), letters), left, top, right, bottom };
}

export const chinese9KeyInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("zh-CN", "pinyin_9key"),
  shortLabel: "拼",
  displayLanguage: "Chinese Simplified",
  displayVariant: "input_method__display_variant__pinyin_10_key",
  layout: {
    views: {
      alpha: LETTER_VIEW,
      numericGrid: DIGIT_VIEW,
      numeric: CHINESE_NUMERIC_LAYOUT,
      symbol: CHINESE_SYMBOL_LAYOUT,
    },
  },
  behaviors: {
    ...COMPOSING_BEHAVIORS,
    returnCommitsPreedit: true,
    compositionCandidateAdaptiveLayout: true,
    disablePopupInViews: ["alpha", "numericGrid"],
  },
};
