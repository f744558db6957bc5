import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const indonesianInputMethod = createAlphabeticInputMethod({
  locale: "id-ID",
  displayLanguage: "Indonesian",
  currencySymbol: "¥",
});
