import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const romanianInputMethod = createAlphabeticInputMethod({
  locale: "ro-RO",
  displayLanguage: "Romanian",
  variants: { a: "ă â", i: "î", s: "ș", t: "ț" },
});
