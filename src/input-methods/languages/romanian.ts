import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const romanianInputMethod = createAlphabeticInputMethod({
  locale: "ro-RO",
  displayLanguage: "Romanian",
  longPress: { a: "ă â", i: "î", s: "ș", t: "ț" },
});
