import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const swedishInputMethod = createAlphabeticInputMethod({
  locale: "sv-SE",
  displayLanguage: "Swedish",
  longPress: { a: "å ä", o: "ö" },
});
