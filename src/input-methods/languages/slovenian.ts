import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const slovenianInputMethod = createAlphabeticInputMethod({
  locale: "sl-SI",
  displayLanguage: "Slovenian",
  variants: { c: "č", s: "š", z: "ž" },
});
