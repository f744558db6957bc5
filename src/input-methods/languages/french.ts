import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";
import { INVERTED_PUNCTUATION } from "../layout/punctuationLongPress";

const ACCENTED_LETTERS = {
  a: "à â æ á ä ã å ā ª",
  c: "ç ć č",
  e: "é è ê ë ē ė ę",
  i: "î ï í ì ī į",
  n: "ñ ń",
  o: "ô œ ò ó ö õ ō ø º",
  u: "ù û ú ü ū",
  y: "ÿ",
};

export const frenchInputMethod = createAlphabeticInputMethod({
  locale: "fr-FR",
  variant: "azerty",
  displayLanguage: "French (France)",
  rows: ["a z e r t y u i o p", "q s d f g h j k l m", "w x c v b n '"],
  longPress: ACCENTED_LETTERS,
  currencySymbol: "€",
});

export const frenchCanadaInputMethod = createAlphabeticInputMethod({
  locale: "fr-CA",
  displayLanguage: "French (Canada)",
  hasTouchableMargins: true,
  longPress: ACCENTED_LETTERS,
  numericLongPress: INVERTED_PUNCTUATION,
  symbolLongPress: INVERTED_PUNCTUATION,
});
