import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const polishInputMethod = createAlphabeticInputMethod({
  locale: "pl-PL",
  displayLanguage: "Polish (Poland)",
  longPress: {
    a: "ą à á â ã ä å ā",
    c: "ć č ç",
    e: "ę è é ê ë ē",
    l: "ł",
    n: "ń ñ",
    o: "ó ò ô ö õ ø",
    s: "ś š ş ș",
    z: "ź ż ž",
  },
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ •",
});
