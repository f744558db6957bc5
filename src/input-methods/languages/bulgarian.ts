import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";
import { NUMERIC_PUNCTUATION, SYMBOL_PUNCTUATION } from "../layout/punctuationLongPress";

export const bulgarianInputMethod = createAlphabeticInputMethod({
  locale: "bg",
  variant: "standard",
  displayLanguage: "Bulgarian",
  displayVariant: "BDS",
  rows: ["у е и ш щ к с д з ц б", "ь я а о ж г т н в м ч", "ю й ъ э ф х п р л"],
  shiftFlex: 1,
  longPress: { а: "а а̀", е: "ѐ е", и: "ѝ и", о: "о о̀", у: "у у̀", ъ: "ъ ъ̀", ь: "ь ы" },
  switchLabel: "АБВ",
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ ·",
  numericLongPress: { ...NUMERIC_PUNCTUATION, "€": "$ £ ¥ € ¢ kr ₹ ₩" },
  symbolLongPress: SYMBOL_PUNCTUATION,
});
