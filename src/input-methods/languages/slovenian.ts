import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const slovenianInputMethod = createAlphabeticInputMethod({
  locale: "sl-SI",
  displayLanguage: "Slovenian",
  longPress: { c: "č", s: "š", z: "ž" },
});
