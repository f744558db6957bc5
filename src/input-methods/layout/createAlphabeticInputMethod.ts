import type { InputMethod } from "../InputMethod";
import { createCaseAwareLongPress } from "./createCaseAwareLongPress";
import { bottomRow } from "./functionKeys";
import { identity } from "./identity";
import {
  CHARACTER_CASE_PADDING,
  type LetterFrame,
  type LetterRows,
  letterRows,
  QWERTY,
} from "./letterRows";
import { createNumericLayout, createSymbolLayout } from "./secondaryLayouts";
import { variants } from "./texts";

/** What one alphabet has of its own. Variants are texts, by the key that offers them. */
interface Alphabet extends LetterFrame {
  locale: string;
  variant?: string;
  displayLanguage: string;
  displayVariant?: string;
  rows?: LetterRows;
  variants?: Record<string, string>;
  /** In the views of digits and symbols. */
  switchLabel?: string;
  marks?: string;
  currencySymbol?: string;
  secondRowTail?: string;
  numericVariants?: Record<string, string>;
  symbolVariants?: Record<string, string>;
}

/** An input method whose letters go straight into the field. */
export function createAlphabeticInputMethod(alphabet: Alphabet): InputMethod {
  const { locale, variant = "qwerty", displayLanguage, switchLabel, marks } = alphabet;
  const { numericVariants, symbolVariants } = alphabet;
  const id = identity(locale, variant);
  return {
    ...id,
    shortLabel: id.language.toUpperCase(),
    displayLanguage,
    displayVariant: alphabet.displayVariant ?? variant.toUpperCase(),
    layout: {
      views: {
        alpha: {
          rows: [...letterRows(alphabet.rows ?? QWERTY, alphabet), bottomRow("numeric", "123")],
          characterCasePadding: CHARACTER_CASE_PADDING,
          longPress: createCaseAwareLongPress(variants(alphabet.variants ?? {})),
        },
        numeric: createNumericLayout({
          switchLabel,
          marks,
          currencySymbol: alphabet.currencySymbol,
          longPress: variants(numericVariants ?? {}),
        }),
        symbol: createSymbolLayout({
          switchLabel,
          marks,
          secondRowTail: alphabet.secondRowTail,
          longPress: variants(symbolVariants ?? {}),
        }),
      },
    },
    behaviors: { autoCapitalize: true, showCompositionInline: true },
  };
}
