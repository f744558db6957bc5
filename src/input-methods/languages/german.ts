import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const germanInputMethod = createAlphabeticInputMethod({
  locale: "de-DE",
  variant: "qwertz",
  displayLanguage: "German (Germany)",
  rows: ["q w e r t z u i o p", "a s d f g h j k l", "y x c v b n m"],
  hasTouchableMargins: true,
  shiftGap: { flex: 0.5 },
  longPress: {
    a: "ä à á â ã å ā æ",
    e: "è é ê ë ė",
    i: "ì í î ï ī",
    n: "ñ ń",
    o: "ö ò ó ô õ ō œ ø",
    s: "ß ş ș ś š",
    u: "ü ù ú û ū",
    y: "ý ÿ",
  },
  currencySymbol: "€",
});
