import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const hungarianInputMethod = createAlphabeticInputMethod({
  locale: "hu",
  displayLanguage: "Hungarian",
  longPress: {
    a: "á à â ä ã å ā æ",
    c: "ç ć č",
    e: "é è ê ë ē ė ę",
    i: "í ì î ï ī į",
    n: "ń ñ",
    o: "ó ö ő ò ô õ ō œ ø",
    s: "ß ś š ş ș",
    u: "ú ü ű ù û ū",
    z: "ž ź ż",
  },
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ •",
});
