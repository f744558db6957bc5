import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";
import { INVERTED_PUNCTUATION } from "../layout/punctuationLongPress";

export const spanishInputMethod = createAlphabeticInputMethod({
  locale: "es-ES",
  displayLanguage: "Spanish (Spain)",
  rows: ["q w e r t y u i o p", "a s d f g h j k l ñ", "z x c v b n m"],
  longPress: {
    a: "à á â ä å ã æ ą ª ā",
    e: "è é ê ë ė ę ē",
    i: "ì í î ï į ī",
    o: "ò ó ô ö õ ø ō œ º",
    u: "ú ù û ü ū",
    c: "ç ć č",
  },
  currencySymbol: "€",
  secondRowTail: "¿ ¡ € ·",
  numericLongPress: INVERTED_PUNCTUATION,
  symbolLongPress: INVERTED_PUNCTUATION,
});

export const spanishMexicoInputMethod = createAlphabeticInputMethod({
  locale: "es-MX",
  displayLanguage: "Spanish (Mexico)",
  rows: ["q w e r t y u i o p", "a s d f g h j k l ñ", "z x c v b n m"],
  longPress: {
    a: "à á â ä å ã æ ą ª ā",
    d: "ď đ ð",
    e: "è é ê ë ė ę ē",
    g: "ğ ġ",
    h: "ħ",
    k: "ķ",
    l: "ł ľ ŀ",
    i: "ì í î ï į ī",
    o: "ò ó ô ö õ ø ō œ º",
    u: "ú ù û ü ū",
    n: "ñ ń ň ņ",
    s: "ß ś š ş ș",
    z: "ž ź ż",
    c: "ç ć č",
  },
  numericLongPress: INVERTED_PUNCTUATION,
  symbolLongPress: INVERTED_PUNCTUATION,
});
