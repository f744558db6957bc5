import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const russianInputMethod = createAlphabeticInputMethod({
  locale: "ru-RU",
  variant: "jcuken",
  displayLanguage: "Russian",
  displayVariant: "ЙЦУКЕН",
  rows: ["й ц у к е н г ш щ з х", "ф ы в а п р о л д ж э", "я ч с м и т ь б ю"],
  shiftFlex: 1,
  longPress: { е: "ё", ь: "ъ" },
  thirdRowMiddle: ". , ? ! ’",
  switchLabel: "АБВ",
  currencySymbol: "₽",
  secondRowTail: "$ € £ ·",
});
