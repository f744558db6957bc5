import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const malayInputMethod = createAlphabeticInputMethod({
  locale: "ms-MY",
  displayLanguage: "Malay (Malaysia)",
  currencySymbol: "¥",
  secondRowTail: "$ € £ •",
});
