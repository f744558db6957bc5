import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

const ACCENTED_LETTERS = {
  a: "ã á à â ä å ā æ ª",
  c: "ç",
  e: "é ê è ę ė ë ē",
  i: "í ì î ï ī į",
  o: "õ ó ø ô ò ö ō œ º",
  u: "ú ù û ü ū",
  n: "ñ",
};

export const portugueseInputMethod = createAlphabeticInputMethod({
  locale: "pt-PT",
  displayLanguage: "Portuguese (Portugal)",
  longPress: ACCENTED_LETTERS,
  currencySymbol: "€",
  secondRowTail: "$ £ ¥ ·",
});

export const portugueseBrazilInputMethod = createAlphabeticInputMethod({
  locale: "pt-BR",
  displayLanguage: "Portuguese (Brazil)",
  longPress: ACCENTED_LETTERS,
  secondRowTail: "€ £ ¥ •",
});
