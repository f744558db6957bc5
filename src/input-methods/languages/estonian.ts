import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const estonianInputMethod = createAlphabeticInputMethod({
  locale: "et",
  displayLanguage: "Estonian",
  hasTouchableMargins: true,
  shiftFlex: 1.2,
  longPress: { a: "ä à á â ã å æ ā", o: "õ ö ò ó ô ø œ ō", s: "ß ś š", u: "ü ù ú û ū", z: "ž ź ż" },
});
