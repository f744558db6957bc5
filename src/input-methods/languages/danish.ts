import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";
import { NUMERIC_PUNCTUATION, SYMBOL_PUNCTUATION } from "../layout/punctuationLongPress";

export const danishInputMethod = createAlphabeticInputMethod({
  locale: "da",
  displayLanguage: "Danish",
  rows: ["q w e r t y u i o p å", "a s d f g h j k l æ ø", "z x c v b n m"],
  longPress: {
    a: "a à á â ä ã ā",
    d: "d ð",
    e: "é e ë",
    i: "ï i í",
    n: "ñ n ń",
    o: "ò ó ô ö õ o ō œ",
    s: "ß s ś š",
    u: "ù ú u û ü ū",
    y: "ý y ÿ",
    æ: "æ ä",
    ø: "ö ø",
  },
  currencySymbol: "kr",
  secondRowTail: "€ $ £ ·",
  numericLongPress: { ...NUMERIC_PUNCTUATION, kr: "$ € £ ¥ kr ¢ ₹ ₩" },
  symbolLongPress: SYMBOL_PUNCTUATION,
});
