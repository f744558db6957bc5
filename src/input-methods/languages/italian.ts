import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const italianInputMethod = createAlphabeticInputMethod({
  locale: "it",
  displayLanguage: "Italian",
  longPress: {
    a: "à á â ä æ ã å ā",
    c: "ç ć č",
    e: "è é ê ë ē ė ę",
    i: "ì í î ï ī į",
    n: "ñ ń",
    o: "ò ó ô ö œ ø ō õ",
    s: "ß ś š ş ș",
    u: "ù ú û ü ū",
    z: "ž ź ż",
  },
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ •",
});
