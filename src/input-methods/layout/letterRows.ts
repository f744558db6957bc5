import type { CharacterCasePadding, KeyDefinition, KeyRecord } from "../InputMethod";
import { backspace, shift } from "./functionKeys";
import { characters } from "./texts";

/** Small letters stand a little higher than capitals, so that both look centred. */
export const CHARACTER_CASE_PADDING: CharacterCasePadding = {
  lowercase: { paddingTop: 3, paddingBottom: 8.75 },
  uppercase: { paddingTop: 6, paddingBottom: 5.75 },
};

/** One text each. */
export type LetterRows = readonly [first: string, second: string, third: string];

export const QWERTY: LetterRows = ["q w e r t y u i o p", "a s d f g h j k l", "z x c v b n m"];

/** What surrounds the letters. */
export interface LetterFrame {
  /** The half keys of room beside a shorter second row type its outer letters. */
  typesInMargins?: boolean;
  /** Of shift and backspace. Unless it is the usual 1.5, they stand close to the letters. */
  shiftFlex?: number;
  /** Between them and the letters. It types the nearest one. */
  shiftGap?: Pick<KeyRecord, "width" | "flex">;
}

const SHIFT_FLEX = 1.5;
/** In rows of more than seven letters. */
const SMALL_ICON = 16;

/** Three rows of letters, with shift and backspace around the last. */
export function letterRows(
  rows: LetterRows,
  { typesInMargins = false, shiftFlex = SHIFT_FLEX, shiftGap = { width: 2 } }: LetterFrame = {},
  toKey: (text: string) => KeyDefinition = (text) => text,
): KeyDefinition[][] {
  const [first = [], second = [], third = []] = rows.map((row) => characters(row).map(toKey));
  const hasMargins = second.length < first.length;
  const iconSize = third.length > 7 ? SMALL_ICON : undefined;
  return [
    first,
    hasMargins ? between({ flex: 0.5 }, second, typesInMargins) : second,
    [
      shift(shiftFlex, iconSize),
      ...(shiftFlex === SHIFT_FLEX ? between(shiftGap, third) : third),
      backspace(shiftFlex, iconSize),
    ],
  ];
}

/** Sets keys between two spacers, whose touches go to the key beside them. */
export function between(
  size: Pick<KeyRecord, "width" | "flex">,
  keys: KeyDefinition[],
  isDelegating = true,
): KeyDefinition[] {
  const spacer = (beside: KeyDefinition = ""): KeyRecord => ({
    type: "spacer",
    ...size,
    ...(isDelegating && { delegateKey: typeof beside === "string" ? beside : beside.value }),
  });
  return [spacer(keys[0]), ...keys, spacer(keys.at(-1))];
}
