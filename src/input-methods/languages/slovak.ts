import { createAlphabeticInputMethod } from "../layout/createAlphabeticInputMethod";

export const slovakInputMethod = createAlphabeticInputMethod({
  locale: "sk-SK",
  displayLanguage: "Slovak",
  longPress: {
    a: "á ä",
    c: "č",
    d: "ď",
    e: "é",
    i: "í",
    l: "ľ ĺ",
    n: "ň",
    o: "ó ô",
    r: "ŕ",
    s: "š",
    t: "ť",
    u: "ú",
    y: "ý",
    z: "ž",
  },
});
