import type { InputMethod } from "../InputMethod";
import { createCaseAwareLongPress } from "./createCaseAwareLongPress";
import { createBottomRow } from "./functionKeys";
import { createIdentity } from "./inputMethodIdentity";
import {
  CHARACTER_CASE_PADDING,
  createLetterRows,
  type LetterRowOptions,
  type LetterRows,
  QWERTY,
} from "./letterRows";
import { parseLongPressTable } from "./parseCharacters";
import { createNumericLayout, createSymbolLayout } from "./secondaryLayouts";

/** What one alphabet has of its own. Variants are texts, by the key that offers them. */
interface AlphabeticInputMethodOptions extends LetterRowOptions {
  locale: string;
  variant?: string;
  displayLanguage: string;
  displayVariant?: string;
  rows?: LetterRows;
  longPress?: Record<string, string>;
  /** In the views of digits and symbols. */
  switchLabel?: string;
  thirdRowMiddle?: string;
  currencySymbol?: string;
  secondRowTail?: string;
  numericLongPress?: Record<string, string>;
  symbolLongPress?: Record<string, string>;
}

/** An input method whose letters go straight into the field. */
export function createAlphabeticInputMethod(options: AlphabeticInputMethodOptions): InputMethod {
  const { locale, variant = "qwerty", displayLanguage, switchLabel, thirdRowMiddle } = options;
  const { numericLongPress, symbolLongPress } = options;
  const identity = createIdentity(locale, variant);
  return {
    ...identity,
    shortLabel: identity.language.toUpperCase(),
    displayLanguage,
    displayVariant: options.displayVariant ?? variant.toUpperCase(),
    layout: {
      views: {
        alpha: {
          rows: [
            ...createLetterRows(options.rows ?? QWERTY, options),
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
