import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const dutchInputMethod = createAlphabeticInputMethod({
  locale: "nl-NL",
  displayLanguage: "Dutch (Netherlands)",
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ •",
});
