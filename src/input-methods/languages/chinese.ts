import type { FlickSet, GridLayoutView, InputMethod, KeyRecord } from "../InputMethod";
import { COMPOSING_BEHAVIORS } from "../layout/composingBehaviors";
import { grid } from "../layout/grid";
import { BACKSPACE, direct, labelled, RETURN, switchView } from "../layout/gridKeys";
import { composing } from "../layout/identity";
import { characters } from "../layout/texts";
import {
  CHINESE_NUMERIC_LAYOUT,
  CHINESE_PINYIN_LAYOUT,
  CHINESE_SYMBOL_LAYOUT,
} from "./chineseRows";

export const chinesePinyinInputMethod: InputMethod = {
  ...composing("zh-CN", "pinyin_full"),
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

const KEYS: Record<string, KeyRecord> = {
  "@#.": { ...labelled("1", "@#."), compositionOverride: labelled("1", "'词") },
  符号: switchView("symbol", "符号"),
  "123": switchView("numericGrid", "123"),
  返回: switchView("alpha", "返回"),
  "⌫": BACKSPACE,
  空格: { type: "space", label: "空格" },
  拼: { type: "space" },
  换行: { type: "newline", label: "换行", props: { composingLabel: "重输" } },
  "⏎": RETURN,
};

/** From the second key on, as on every phone. */
const LETTERS = characters("ABC DEF GHI JKL MNO PQRS TUV WXYZ");

const digitOf = (letters: string): string => String(LETTERS.indexOf(letters) + 2);

const LETTER_VIEW: GridLayoutView = {
  ...grid(
    `
    ☰     @#.   ABC  DEF   ⌫
    ☰     GHI   JKL  MNO   换行
    ☰     PQRS  TUV  WXYZ  ⏎
    符号  123   拼   拼    ⏎
    `,
    (word) => KEYS[word] ?? panel(word, "， 。 ？ ！ … ： 、 ～") ?? labelled(digitOf(word), word),
  ),
  rowGap: 8,
  longPressVariantUsesRime: true,
  flickPress: {
    "1": { center: labelled("1", "@#"), left: direct("@"), top: direct("#"), right: direct(".") },
    ...Object.fromEntries(
      LETTERS.map((letters) => [digitOf(letters), chinese9KeyLetterFlick(letters)]),
    ),
  },
};

const DIGIT_VIEW: GridLayoutView = {
  ...grid(
    `
    ☰     1     2  3  ⌫
    ☰     4     5  6  空格
    ☰     7     8  9  ⏎
    符号  返回  0  .  ⏎
    `,
    (word) => KEYS[word] ?? panel(word, "@ % - + × / = :") ?? word,
  ),
  rowGap: 8,
};

function panel(word: string, symbols: string): KeyRecord | undefined {
  if (word !== "☰") return undefined;
  return { type: "composerPanel", props: { symbols: characters(symbols) } };
}

/** The digit stands for all its letters, and a flick chooses one of them. */
function chinese9KeyLetterFlick(letters: string): FlickSet {
  const [left, top, right, bottom] = [...letters].map((letter) =>
    labelled(letter.toLowerCase(), letter),
  );
  return { center: labelled(digitOf(letters), letters), left, top, right, bottom };
}

export const chinese9KeyInputMethod: InputMethod = {
  ...composing("zh-CN", "pinyin_9key"),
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
