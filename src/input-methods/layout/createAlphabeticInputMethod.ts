import type { InputMethod } from "../InputMethod";
import { createCaseAwareLongPress } from "./createCaseAwareLongPress";
import { createBottomRow } from "./functionKeys";
import { createInputMethodIdentity } from "./inputMethodIdentity";
import {
  CHARACTER_CASE_PADDING,
  createLetterRows,
  type LetterRowOptions,
  type LetterRows,
  QWERTY_LETTER_ROWS,
} from "./letterRows";
import { parseLongPressTable } from "./parseCharacters";
import { createNumericLayout, createSymbolLayout } from "./secondaryLayouts";

/**
 * How an alphabetic layout differs from the default layout. The long-press options map a key to the
 * characters that it offers, separated by spaces.
 */
interface AlphabeticInputMethodOptions extends LetterRowOptions {
  locale: string;
  variant?: string;
  displayLanguage: string;
  displayVariant?: string;
  rows?: LetterRows;
  longPress?: Record<string, string>;
  /** Label of the key that switches from digits and symbols back to the letters. */
  switchLabel?: string;
  thirdRowMiddle?: string;
  currencySymbol?: string;
  secondRowTail?: string;
  numericLongPress?: Record<string, string>;
  symbolLongPress?: Record<string, string>;
}

/** Creates an input method without an engine: letters are inserted directly. */
export function createAlphabeticInputMethod(options: AlphabeticInputMethodOptions): InputMethod {
  const { locale, variant = "qwerty", displayLanguage, switchLabel, thirdRowMiddle } = options;
  const { numericLongPress, symbolLongPress } = options;
  const identity = createInputMethodIdentity(locale, variant);
  return {
    ...identity,
    shortLabel: identity.language.toUpperCase(),
    displayLanguage,
    displayVariant: options.displayVariant ?? variant.toUpperCase(),
    layout: {
      views: {
        alpha: {
          rows: [
            ...createLetterRows(options.rows ?? QWERTY_LETTER_ROWS, options),
            createBottomRow("numeric", "123"),
          ],
          characterCasePadding: CHARACTER_CASE_PADDING,
          longPress: createCaseAwareLongPress(parseLongPressTable(options.longPress ?? {})),
        },
        numeric: createNumericLayout({
          switchLabel,
          thirdRowMiddle,
          currencySymbol: options.currencySymbol,
          longPress: parseLongPressTable(numericLongPress ?? {}),
        }),
        symbol: createSymbolLayout({
          switchLabel,
          thirdRowMiddle,
          secondRowTail: options.secondRowTail,
          longPress: parseLongPressTable(symbolLongPress ?? {}),
        }),
      },
    },
    behaviors: { autoCapitalize: true, showCompositionInline: true },
  };
}
