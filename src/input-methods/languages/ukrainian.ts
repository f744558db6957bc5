import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const ukrainianInputMethod = createAlphabeticInputMethod({
  locale: "uk-UA",
  variant: "jcuken",
  displayLanguage: "Ukrainian",
  displayVariant: "ЙЦУКЕН",
  rows: ["й ц у к е н г ш щ з х", "ф і в а п р о л д ж є", "я ч с м и т ь б ю"],
  shiftFlex: 1,
  longPress: { і: "ї", г: "ґ", ь: "'" },
  switchLabel: "АБВ",
  currencySymbol: "₴",
  secondRowTail: "€ $ £ ·",
});
