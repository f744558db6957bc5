import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const serbianLatinInputMethod = createAlphabeticInputMethod({
  locale: "sr-RS",
  displayLanguage: "Serbian",
  longPress: { c: "č ć", d: "đ", s: "š", z: "ž" },
});
