import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const swahiliInputMethod = createAlphabeticInputMethod({
  locale: "sw-KE",
  displayLanguage: "Swahili",
});
