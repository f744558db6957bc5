import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const finnishInputMethod = createAlphabeticInputMethod({
  locale: "fi",
  displayLanguage: "Finnish",
  rows: ["q w e r t y u i o p å", "a s d f g h j k l ö ä", "z x c v b n m"],
  shiftFlex: 1.2,
  longPress: {
    a: "á à â ã æ ā",
    e: "é è ê ë ē",
    o: "ò ó ô ö õ œ ø ō ő",
    s: "ß ś š ş ș",
    g: "ğ ģ",
    u: "ü ù ú û ū",
    z: "ž",
    c: "ç ć č",
    ö: "ø",
    å: "æ",
  },
});
