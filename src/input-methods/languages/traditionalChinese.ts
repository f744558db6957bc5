import type { InputMethod, KeyDefinition, KeyRecord, RowLayoutView } from "../InputMethod";
import { COMPOSING_BEHAVIORS } from "../layout/composingBehaviors";
import { backspace, bottomRow } from "../layout/functionKeys";
import { composing } from "../layout/identity";
import { letterRows } from "../layout/letterRows";
import { secondaryLayout } from "../layout/secondaryLayouts";
import { characters, variants } from "../layout/texts";
import {
  CHINESE_NUMERIC_LAYOUT,
  CHINESE_PINYIN_LAYOUT,
  CHINESE_SYMBOL_LAYOUT,
  GUILLEMETS,
} from "./chineseRows";

const OUTER = { switchLabel: "拼音", outerFlex: 1.5 };

export const chineseTWPinyinInputMethod: InputMethod = {
  ...composing("zh-TW", "pinyin_full"),
  shortLabel: "拼",
  displayLanguage: "Chinese Traditional",
  displayVariant: "Pinyin",
  layout: {
    views: {
      alpha: CHINESE_PINYIN_LAYOUT,
      numeric: secondaryLayout(
        "symbol",
        ["1 2 3 4 5 6 7 8 9 0", "- / : ; ( ) $ @ 「 」", "。 ， 、 ？ ！ ."].map(characters),
        OUTER,
      ),
      symbol: secondaryLayout(
        "numeric",
        [
          characters("[ ] { } # % ^ * + ="),
          [...characters("_ — \\ ｜ ～"), ...GUILLEMETS, ...characters("¥ & ·")],
          characters("… ， ` ？ ！ '"),
        ],
        { ...OUTER, longPress: variants({ "'": "‘ ’" }) },
      ),
    },
  },
  behaviors: COMPOSING_BEHAVIORS,
};

/** A text has what the engine composes, and what stands on the key. */
const toKey = ([value = "", label = ""]: string): KeyRecord => ({
  type: "character",
  value,
  label,
});

const CANGJIE_LAYOUT: RowLayoutView = {
  rows: [
    ...letterRows(
      [
        "q手 w田 e水 r口 t廿 y卜 u山 i戈 o人 p心",
        "a日 s尸 d木 f火 g土 h竹 j十 k大 l中",
        "z重 x難 c金 v女 b月 n弓 m一",
      ],
      { typesInMargins: true },
      toKey,
    ),
    bottomRow("numeric", "123"),
  ],
};

const HONG_KONG = {
  displayLanguage: "Cantonese Traditional",
  layout: {
    views: {
      alpha: CANGJIE_LAYOUT,
      numeric: CHINESE_NUMERIC_LAYOUT,
      symbol: CHINESE_SYMBOL_LAYOUT,
    },
  },
  behaviors: COMPOSING_BEHAVIORS,
};

/** Not offered yet, nor are the two below. */
export const chineseHKCangjieInputMethod: InputMethod = {
  ...composing("zh-HK", "cangjie"),
  shortLabel: "倉",
  displayVariant: "Cangjie",
  ...HONG_KONG,
};

export const chineseHKQuickInputMethod: InputMethod = {
  ...composing("zh-HK", "sucheng"),
  shortLabel: "速",
  displayVariant: "Quick",
  ...HONG_KONG,
};

const margin = (flex: number, delegateKey: string): KeyRecord => ({
  type: "spacer",
  flex,
  delegateKey,
});

const zhuyinKeys = (text: string): KeyDefinition[] =>
  characters(text).map((key) => ({ ...toKey(key), props: { labelStyle: { fontSize: 22 } } }));

export const chineseTWBopomofoInputMethod: InputMethod = {
  ...composing("zh-TW", "zhuyin_full"),
  shortLabel: "注",
  displayLanguage: "Chinese Traditional",
  displayVariant: "Zhuyin",
  layout: {
    views: {
      alpha: {
        rows: [
          zhuyinKeys("1ㄅ 2ㄉ 3ˇ 4ˋ 5ㄓ 6ˊ 7˙ 8ㄚ 9ㄞ 0ㄢ -ㄦ"),
          [
            margin(0.3, "q"),
            ...zhuyinKeys("qㄆ wㄊ eㄍ rㄐ tㄔ yㄗ uㄧ iㄛ oㄟ pㄣ"),
            margin(0.7, "p"),
          ],
          [
            margin(0.7, "a"),
            ...zhuyinKeys("aㄇ sㄋ dㄎ fㄑ gㄕ hㄘ jㄨ kㄜ lㄠ ;ㄤ"),
            margin(0.3, ";"),
          ],
          [...zhuyinKeys("zㄈ xㄌ cㄏ vㄒ bㄖ nㄙ mㄩ ,ㄝ .ㄡ /ㄥ"), backspace(1)],
          bottomRow("numeric", "123"),
        ],
        rowGap: 7,
      },
      numeric: CHINESE_NUMERIC_LAYOUT,
      symbol: CHINESE_SYMBOL_LAYOUT,
    },
  },
  behaviors: COMPOSING_BEHAVIORS,
};
