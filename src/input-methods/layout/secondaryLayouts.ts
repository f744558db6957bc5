import type { KeyDefinition, KeyRecord, LongPressTable, RowLayoutView } from "../InputMethod";
import { createBackspaceKey, createBottomRow } from "./functionKeys";
import { parseCharacters } from "./parseCharacters";

interface SecondaryLayoutOptions {
  /** Label of the key that switches back to the letters. */
  switchLabel?: string;
  longPress?: LongPressTable;
}

interface ThirdRowOptions {
  /** The characters in the middle of the third row, separated by spaces. */
  thirdRowMiddle?: string;
}

const DEFAULT_PUNCTUATION = ". , ? ! '";

/** Creates the view with digits and punctuation marks. */
export function createNumericLayout({
  currencySymbol = "$",
  thirdRowMiddle = DEFAULT_PUNCTUATION,
  ...frame
}: SecondaryLayoutOptions & ThirdRowOptions & { currencySymbol?: string } = {}): RowLayoutView {
  const rows = ["1 2 3 4 5 6 7 8 9 0", `- / : ; ( ) ${currencySymbol} & @ "`, thirdRowMiddle];
  return createSecondaryLayout("symbol", rows.map(parseCharacters), frame);
}

/** Creates the view with more symbols. */
export function createSymbolLayout({
  secondRowTail = "€ £ ¥ ·",
  thirdRowMiddle = DEFAULT_PUNCTUATION,
  ...frame
}: SecondaryLayoutOptions & ThirdRowOptions & { secondRowTail?: string } = {}): RowLayoutView {
  const rows = ["[ ] { } # % ^ * + =", `_ \\ | ~ < > ${secondRowTail}`, thirdRowMiddle];
  return createSecondaryLayout("numeric", rows.map(parseCharacters), frame);
}

const SWITCH_VIEW_LABELS = { symbol: "#+=", numeric: "123" };

interface OuterKeySizes {
  /**
   * Relative width of the first and last key in the third row. By default, there is a gap next to
   * each of these keys.
   */
  outerKeyFlex?: number;
  /** Relative width of the first and last key in the bottom row. */
  bottomRowFlex?: number;
}

/** Creates a view with three rows of characters, plus a key that switches to `otherView`. */
export function createSecondaryLayout(
  otherView: keyof typeof SWITCH_VIEW_LABELS,
  [first = [], second = [], third = []]: KeyDefinition[][],
  {
    switchLabel = "ABC",
    longPress,
    outerKeyFlex,
    bottomRowFlex,
  }: SecondaryLayoutOptions & OuterKeySizes,
): RowLayoutView {
  const flex = outerKeyFlex ?? 1;
  const createGap = (delegateKey: string): KeyRecord[] =>
    outerKeyFlex === undefined ? [{ type: "spacer", width: 2, delegateKey }] : [];
  return {
    rows: [
      first,
      second,
      [
        { type: "switchView", value: otherView, label: SWITCH_VIEW_LABELS[otherView], flex },
        ...createGap(otherView),
        ...third,
        ...createGap("backspace"),
        createBackspaceKey(flex),
      ],
      createBottomRow("alpha", switchLabel, bottomRowFlex),
    ],
    longPress,
  };
}
