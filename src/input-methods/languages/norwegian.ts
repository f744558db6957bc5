import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const norwegianInputMethod = createAlphabeticInputMethod({
  locale: "nb-NO",
  displayLanguage: "Norwegian Bokmål (Norway)",
  rows: ["q w e r t y u i o p å", "a s d f g h j k l ø æ", "z x c v b n m"],
  shiftFlex: 1,
  currencySymbol: "kr",
  secondRowTail: "€ $ £ •",
});
