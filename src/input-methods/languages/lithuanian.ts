import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const lithuanianInputMethod = createAlphabeticInputMethod({
  locale: "lt-LT",
  displayLanguage: "Lithuanian (Lithuania)",
  longPress: {
    a: "ą à á â ã ä å ā",
    c: "č ć ç",
    e: "ė ę è é ê ë ē",
    i: "į í ì î ï ī",
    s: "š ś ș",
    u: "ų ū ú ù ü û",
    z: "ž ź ż",
    o: "ó ò ô ö õ ō ø",
    n: "ñ ń",
  },
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ ·",
});
