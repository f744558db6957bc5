import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const turkishInputMethod = createAlphabeticInputMethod({
  locale: "tr-TR",
  displayLanguage: "Turkish",
  longPress: { c: "ç", g: "ğ", i: "ı", o: "ö", s: "ş", u: "ü" },
});
