import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const latvianInputMethod = createAlphabeticInputMethod({
  locale: "lv-LV",
  displayLanguage: "Latvian (Latvia)",
  longPress: {
    a: "ā",
    c: "č",
    e: "ē",
    g: "ģ",
    i: "ī",
    k: "ķ",
    l: "ļ",
    n: "ņ",
    s: "š",
    u: "ū",
    z: "ž",
  },
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ •",
});
