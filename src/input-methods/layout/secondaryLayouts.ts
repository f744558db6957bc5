import type { KeyDefinition, KeyRecord, LongPressTable, RowLayoutView } from "../InputMethod";
import { backspace, bottomRow } from "./functionKeys";
import { characters } from "./texts";

interface Frame {
  /** Of the key that leads back to the letters. */
  switchLabel?: string;
  longPress?: LongPressTable;
}

interface Marks {
  /** The middle of the third row. */
  marks?: string;
}

const MARKS = ". , ? ! '";

/** Digits and punctuation. */
export function createNumericLayout({
  currencySymbol = "$",
  marks = MARKS,
  ...frame
}: Frame & Marks & { currencySymbol?: string } = {}): RowLayoutView {
  const rows = ["1 2 3 4 5 6 7 8 9 0", `- / : ; ( ) ${currencySymbol} & @ "`, marks];
  return secondaryLayout("symbol", rows.map(characters), frame);
}

/** More symbols. */
export function createSymbolLayout({
  secondRowTail = "€ £ ¥ ·",
  marks = MARKS,
  ...frame
}: Frame & Marks & { secondRowTail?: string } = {}): RowLayoutView {
  const rows = ["[ ] { } # % ^ * + =", `_ \\ | ~ < > ${secondRowTail}`, marks];
  return secondaryLayout("numeric", rows.map(characters), frame);
}

const VIEW_LABELS = { symbol: "#+=", numeric: "123" };

interface OuterKeys {
  /** Of the view switch and backspace. Without it they have the gaps beside them. */
  outerFlex?: number;
  /** Of the outer keys of the bottom row. */
  bottomFlex?: number;
}

/** Three rows of characters; the last one leads to the other view of the two. */
export function secondaryLayout(
  otherView: keyof typeof VIEW_LABELS,
  [first = [], second = [], third = []]: KeyDefinition[][],
  { switchLabel = "ABC", longPress, outerFlex, bottomFlex }: Frame & OuterKeys,
): RowLayoutView {
  const flex = outerFlex ?? 1;
  const gap = (delegateKey: string): KeyRecord[] =>
    outerFlex === undefined ? [{ type: "spacer", width: 2, delegateKey }] : [];
  return {
    rows: [
      first,
      second,
      [
        { type: "switchView", value: otherView, label: VIEW_LABELS[otherView], flex },
        ...gap(otherView),
        ...third,
        ...gap("backspace"),
        backspace(flex),
      ],
      bottomRow("alpha", switchLabel, bottomFlex),
    ],
    longPress,
  };
}
