import type { InputMethod, KeyDefinition, KeyRecord, RowLayoutView } from "../InputMethod";
import { COMPOSING_BEHAVIORS } from "../layout/composingBehaviors";
import { createBackspaceKey, createBottomRow } from "../layout/functionKeys";
import { createInputMethodIdentityWithEngine } from "../layout/inputMethodIdentity";
import { createLetterRows } from "../layout/letterRows";
import { parseCharacters, parseLongPressTable } from "../layout/parseCharacters";
import { createSecondaryLayout } from "../layout/secondaryLayouts";
import {
  CHINESE_NUMERIC_LAYOUT,
  CHINESE_PINYIN_LAYOUT,
  CHINESE_SYMBOL_LAYOUT,
  GUILLEMET_KEYS,
} from "./chineseLayouts";

const SECONDARY_LAYOUT_OPTIONS = { switchLabel: "拼音", outerKeyFlex: 1.5 };

export const chineseTWPinyinInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("zh-TW", "pinyin_full"),
  shortLabel: "拼",
  displayLanguage: "Chinese Traditional",
  displayVariant: "Pinyin",
  layout: {
    views: {
      alpha: CHINESE_PINYIN_LAYOUT,
      numeric: createSecondaryLayout(
        "symbol",
        ["1 2 3 4 5 6 7 8 9 0", "- / : ; ( ) $ @ 「 」", "。 ， 、 ？ ！ ."].map(parseCharacters),
        SECONDARY_LAYOUT_OPTIONS,
      ),
      symbol: createSecondaryLayout(
        "numeric",
        [
          parseCharacters("[ ] { } # % ^ * + ="),
          [...parseCharacters("_ — \\ ｜ ～"), ...GUILLEMET_KEYS, ...parseCharacters("¥ & ·")],
          parseCharacters("… ， ` ？ ！ '"),
        ],
        { ...SECONDARY_LAYOUT_OPTIONS, longPress: parseLongPressTable({ "'": "‘ ’" }) },
      ),
    },
  },
  behaviors: COMPOSING_BEHAVIORS,
};

/** Creates a key from two characters: the first is sent to the engine, the second is displayed. */
const createCharacterKey = ([value = "", label = ""]: string): KeyRecord => ({
  type: "character",
  value,
  label,
});

const CANGJIE_LAYOUT: RowLayoutView = {
  rows: [
    ...createLetterRows(
      [
        "q手 w田 e水 r口 t廿 y卜 u山 i戈 o人 p心",
        "a日 s尸 d木 f火 g土 h竹 j十 k大 l中",
        "z重 x難 c金 v女 b月 n弓 m一",
      ],
      { hasTouchableMargins: true },
      createCharacterKey,
    ),
    createBottomRow("numeric", "123"),
  ],
};

const HONG_KONG_INPUT_METHOD_DEFAULTS = {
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

/** Users can't select this input method or the two below yet. */
export const chineseHKCangjieInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("zh-HK", "cangjie"),
  shortLabel: "倉",
  displayVariant: "Cangjie",
  ...HONG_KONG_INPUT_METHOD_DEFAULTS,
};

export const chineseHKQuickInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("zh-HK", "sucheng"),
  shortLabel: "速",
  displayVariant: "Quick",
  ...HONG_KONG_INPUT_METHOD_DEFAULTS,
};

const createSpacer = (flex: number, delegateKey: string): KeyRecord => ({
  type: "spacer",
  flex,
  delegateKey,
});

const createZhuyinKeys = (text: string): KeyDefinition[] =>
  parseCharacters(text).map((key) => ({
    ...createCharacterKey(key),
    props: { labelStyle: { fontSize: 22 } },
  }));

export const chineseTWBopomofoInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("zh-TW", "zhuyin_full"),
  shortLabel: "注",
  displayLanguage: "Chinese Traditional",
  displayVariant: "Zhuyin",
  layout: {
    views: {
      alpha: {
        rows: [
          createZhuyinKeys("1ㄅ 2ㄉ 3ˇ 4ˋ 5ㄓ 6ˊ 7˙ 8ㄚ 9ㄞ 0ㄢ -ㄦ"),
          [
            createSpacer(0.3, "q"),
            ...createZhuyinKeys("qㄆ wㄊ eㄍ rㄐ tㄔ yㄗ uㄧ iㄛ oㄟ pㄣ"),
            createSpacer(0.7, "p"),
          ],
          [
            createSpacer(0.7, "a"),
            ...createZhuyinKeys("aㄇ sㄋ dㄎ fㄑ gㄕ hㄘ jㄨ kㄜ lㄠ ;ㄤ"),
            createSpacer(0.3, ";"),
          ],
          [...createZhuyinKeys("zㄈ xㄌ cㄏ vㄒ bㄖ nㄙ mㄩ ,ㄝ .ㄡ /ㄥ"), createBackspaceKey(1)],
          createBottomRow("numeric", "123"),
        ],
        rowGap: 7,
      },
      numeric: CHINESE_NUMERIC_LAYOUT,
      symbol: CHINESE_SYMBOL_LAYOUT,
    },
  },
  behaviors: COMPOSING_BEHAVIORS,
};
