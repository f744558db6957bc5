import type { KeyDefinition, KeyRecord, LongPressTable, RowLayoutView } from "../InputMethod";
import { createBackspaceKey, createBottomRow } from "./functionKeys";
import { parseCharacters } from "./parseCharacters";

interface SecondaryLayoutOptions {
  /** Of the key that leads back to the letters. */
  switchLabel?: string;
  longPress?: LongPressTable;
}

interface ThirdRowOptions {
  /** The middle of the third row. */
  thirdRowMiddle?: string;
}

const DEFAULT_PUNCTUATION = ". , ? ! '";

/** Digits and punctuation. */
export function createNumericLayout({
  currencySymbol = "$",
  thirdRowMiddle = DEFAULT_PUNCTUATION,
  ...frame
}: SecondaryLayoutOptions & ThirdRowOptions & { currencySymbol?: string } = {}): RowLayoutView {
  const rows = ["1 2 3 4 5 6 7 8 9 0", `- / : ; ( ) ${currencySymbol} & @ "`, thirdRowMiddle];
  return createSecondaryLayout("symbol", rows.map(parseCharacters), frame);
}

/** More symbols. */
export function createSymbolLayout({
  secondRowTail = "€ £ ¥ ·",
  thirdRowMiddle = DEFAULT_PUNCTUATION,
  ...frame
}: SecondaryLayoutOptions & ThirdRowOptions & { secondRowTail?: string } = {}): RowLayoutView {
  const rows = ["[ ] { } # % ^ * + =", `_ \\ | ~ < > ${secondRowTail}`, thirdRowMiddle];
  return createSecondaryLayout("numeric", rows.map(parseCharacters), frame);
}

const VIEW_LABELS = { symbol: "#+=", numeric: "123" };

interface OuterKeySizes {
  /** Of the view switch and backspace. Without it they have the gaps beside them. */
  outerKeyFlex?: number;
  /** Of the outer keys of the bottom row. */
  bottomRowFlex?: number;
}

/** Three rows of characters; the last one leads to the other view of the two. */
export function createSecondaryLayout(
  otherView: keyof typeof VIEW_LABELS,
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
        { type: "switchView", value: otherView, label: VIEW_LABELS[otherView], flex },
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
