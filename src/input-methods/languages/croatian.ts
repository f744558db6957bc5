import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const croatianInputMethod = createAlphabeticInputMethod({
  locale: "hr",
  displayLanguage: "Croatian",
  longPress: {
    a: "à á â ä æ ã å ā",
    c: "ć č ç",
    d: "đ ď ð",
    e: "è é ê ë ē ė ę",
    i: "ì í î ï ī į",
    n: "ñ ń",
    o: "ò ó ô ö œ ø ō õ",
    s: "š ß ś ş ș",
    u: "ù ú û ü ū",
    z: "ž ź ż",
  },
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ •",
});
