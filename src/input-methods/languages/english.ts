import type { InputMethod } from "../InputMethod";
import { createCaseAwareLongPress } from "../layout/createCaseAwareLongPress";
import { createBottomRow } from "../layout/functionKeys";
import { createInputMethodIdentityWithEngine } from "../layout/inputMethodIdentity";
import { CHARACTER_CASE_PADDING, createLetterRows, QWERTY_LETTER_ROWS } from "../layout/letterRows";
import { parseLongPressTable } from "../layout/parseCharacters";
import { createNumericLayout, createSymbolLayout } from "../layout/secondaryLayouts";

export const englishInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("en-US", "qwerty"),
  shortLabel: "EN",
  displayLanguage: "English (US)",
  displayVariant: "QWERTY",
  layout: {
    views: {
      alpha: {
        rows: [
          ...createLetterRows(QWERTY_LETTER_ROWS, { hasTouchableMargins: true }),
          createBottomRow("numeric", "123"),
        ],
        characterCasePadding: CHARACTER_CASE_PADDING,
        longPress: createCaseAwareLongPress(
          parseLongPressTable({
            a: "a à á â ä ã å ā ǎ ă ą æ",
            c: "c ç ć č ċ",
            d: "d ď ð",
            e: "e è é ê ë ē ė ę ě ẽ",
            g: "g ğ ġ",
            h: "h ħ",
            i: "i ì í î ï ī į ı ĩ ǐ",
            k: "k ķ",
            l: "l ł ľ ļ",
            n: "n ń ñ ň ņ",
            o: "o ò ó ô ö õ ō ø œ ő ǒ",
            r: "r ř",
            s: "s ß ś š ş ș",
            t: "t ț ť þ",
            u: "u ù ú û ü ū ų ů ű ũ ǔ",
            w: "w ŵ",
            y: "y ý ÿ ŷ",
            z: "z ž ź ż",
          }),
        ),
      },
      numeric: createNumericLayout({
        longPress: parseLongPressTable({
          "-": "- – — •",
          "/": "/ \\",
          ";": "; :",
          "(": "( [ { <",
          ")": ") ] } >",
          $: "$ € £ ¥ ₩ ¢ ₹",
          "&": "& §",
          '"': '" “ ”',
        }),
      }),
      symbol: createSymbolLayout({
        longPress: parseLongPressTable({
          ".": ". …",
          ",": ", ‚",
          "?": "? ¿",
          "!": "! ¡",
          "'": "' ’ ‘",
          "<": "< ≤ «",
          ">": "> ≥ »",
          "=": "= ≠ ≈",
        }),
      }),
    },
  },
  behaviors: {
    autoCapitalize: true,
    showCandidateInToolbar: true,
    showCompositionInToolbar: true,
    selectCandidateWithInsertSpace: true,
    spaceSelectsWithInsertSpace: true,
    showCompositionInline: true,
  },
};
