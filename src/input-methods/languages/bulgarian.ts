import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";
import { MARKS_BESIDE_DIGITS, MARKS_BESIDE_SYMBOLS } from "../layout/markVariants";

export const bulgarianInputMethod = createAlphabeticInputMethod({
  locale: "bg",
  variant: "standard",
  displayLanguage: "Bulgarian",
  displayVariant: "BDS",
  rows: ["у е и ш щ к с д з ц б", "ь я а о ж г т н в м ч", "ю й ъ э ф х п р л"],
  shiftFlex: 1,
  variants: { а: "а а̀", е: "ѐ е", и: "ѝ и", о: "о о̀", у: "у у̀", ъ: "ъ ъ̀", ь: "ь ы" },
  switchLabel: "АБВ",
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ ·",
  numericVariants: { ...MARKS_BESIDE_DIGITS, "€": "$ £ ¥ € ¢ kr ₹ ₩" },
  symbolVariants: MARKS_BESIDE_SYMBOLS,
});
