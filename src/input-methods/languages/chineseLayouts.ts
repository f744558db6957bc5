import type { KeyRecord, RowLayoutView } from "../InputMethod";
import { createBottomRow } from "../layout/functionKeys";
import { CHARACTER_CASE_PADDING, createLetterRows, QWERTY_LETTER_ROWS } from "../layout/letterRows";
import { parseCharacters, parseLongPressTable } from "../layout/parseCharacters";
import { createSecondaryLayout } from "../layout/secondaryLayouts";

const SECONDARY_LAYOUT_OPTIONS = { switchLabel: "拼音", outerKeyFlex: 1.2 };

/**
 * Creates a letter key. Lowercase letters are sent to the engine. Uppercase letters are inserted
 * directly.
 */
export const createChinesePinyinLetterKey = (letter: string): KeyRecord => ({
  type: "character",
  value: letter,
  props: { directInsertWhenUppercase: true },
});

/** Long-press characters: each vowel with its tone marks. */
const CHINESE_LONG_PRESS = parseLongPressTable({
  a: "ā á ǎ à",
  A: "Ā Á Ǎ À",
  e: "ē é ě è",
  E: "Ē É Ě È",
  i: "ī í ǐ ì",
  I: "Ī Í Ǐ Ì",
  o: "ō ó ǒ ò",
  O: "Ō Ó Ǒ Ò",
  u: "ū ú ǔ ù",
  U: "Ū Ú Ǔ Ù",
  v: "ü ǖ ǘ ǚ ǜ",
  V: "Ü Ǖ Ǘ Ǚ Ǜ",
});

export const CHINESE_PINYIN_LAYOUT: RowLayoutView = {
  rows: [
    ...createLetterRows(
      QWERTY_LETTER_ROWS,
      { hasTouchableMargins: true },
      createChinesePinyinLetterKey,
    ),
    createBottomRow("numeric", "123"),
  ],
  characterCasePadding: CHARACTER_CASE_PADDING,
  longPress: CHINESE_LONG_PRESS,
};

/** The long-press characters are deliberately in a different order for each key. */
export const CHINESE_NUMERIC_LAYOUT = createSecondaryLayout(
  "symbol",
  ["1 2 3 4 5 6 7 8 9 0", "- / ： ； （ ） $ @ “ ”", "。 ， 、 ？ ！ ."].map(parseCharacters),
  {
    ...SECONDARY_LAYOUT_OPTIONS,
    longPress: parseLongPressTable({
      "1": "1 一 壹 １ ① ⑴ ⒈ ❶ ㊀ ㈠",
      "2": "2 贰 二 ２ ② ⑵ ⒉ ❷ ㊁ ㈡",
      "3": "叁 三 3 ３ ③ ⑶ ⒊ ❸ ㊂ ㈢",
      "4": "四 肆 4 ４ ④ ⑷ ⒋ ❹ ㊃ ㈣",
      "5": "五 伍 5 ⑤ ⑸ ５ ⒌ ❺ ㊄ ㈤",
      "6": "六 陆 ⑥ ６ ⒍ 6 ⑹ ❻ ㊅ ㈥",
      "7": "七 柒 7 ７ ⑦ ⑺ ⒎ ❼ ㊆ ㈦",
      "8": "八 捌 8 ８ ⑧ ⑻ ⒏ ❽ ㊇ ㈧",
      "9": "9 ９ 九 玖 ⑨ ⑼ ⒐ ❾ ㊈ ㈨",
      "0": "0 ° ⓪ 零 ０",
      "-": "- — － – • ·",
      "/": "/ ／ \\",
      "：": "： :",
      "；": "； ;",
      "（": "（ (",
      "）": "） )",
      $: "₽ ¥ € $ ¢ £ ₩",
      "@": "@ ＠",
      "“": "『 「 ＂ “",
      "”": "』 」 ＂ ”",
      "。": "。 … ……",
      "，": "， ,",
      "？": "？ ?",
      "！": "！ !",
      ".": "。 ． …",
    }),
  },
);

/** Keys that display the narrow quotation marks « and », but type the wide ones 《 and 》. */
export const GUILLEMET_KEYS: KeyRecord[] = [
  { type: "character", value: "《", label: "«" },
  { type: "character", value: "》", label: "»" },
];

const EMOTICON_KEY: KeyRecord = {
  type: "character",
  value: "^_^",
  props: { directInsert: true, labelStyle: { fontSize: 18 } },
};

export const CHINESE_SYMBOL_LAYOUT = createSecondaryLayout(
  "numeric",
  [
    parseCharacters("【 】 ｛ ｝ # % ^ * + ="),
    [...parseCharacters("_ — \\ 丨 ～"), ...GUILLEMET_KEYS, ...parseCharacters("€ & ·")],
    [...parseCharacters("… ，"), EMOTICON_KEY, ...parseCharacters("？ ！ ’")],
  ],
  {
    ...SECONDARY_LAYOUT_OPTIONS,
    longPress: parseLongPressTable({
      "【": "【 ［ [ 〔",
      "】": "】 ］ ] 〕",
      "｛": "｛ {",
      "｝": "｝ }",
      "#": "# ＃",
      "%": "% ％ ‰",
      "^": "^ ＾",
      "*": "* ＊",
      "+": "+ ＋",
      "=": "≠ ≈ ≡ =",
      _: "_ ＿",
      "\\": "\\ ＼",
      丨: "| ｜",
      "～": "~ ～",
      "《": "« 〈 < ＜",
      "》": "» ＞ > 〉",
      "&": "& ＆ §",
      "·": "· • °",
      "…": "… ⋯",
      "，": "， ,",
      "？": "？ ?",
      "！": "！ !",
      "’": "’ ＇ ‘ ’ `",
    }),
  },
);
