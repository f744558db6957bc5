import type { CharacterCasePadding, KeyDefinition, KeyRecord } from "../InputMethod";
import { createBackspaceKey, createShiftKey } from "./functionKeys";
import { parseCharacters } from "./parseCharacters";

/** Small letters stand a little higher than capitals, so that both look centred. */
export const CHARACTER_CASE_PADDING: CharacterCasePadding = {
  lowercase: { paddingTop: 3, paddingBottom: 8.75 },
  uppercase: { paddingTop: 6, paddingBottom: 5.75 },
};

/** One text each. */
export type LetterRows = readonly [first: string, second: string, third: string];

export const QWERTY: LetterRows = ["q w e r t y u i o p", "a s d f g h j k l", "z x c v b n m"];

/** What surrounds the letters. */
export interface LetterRowOptions {
  /** The half keys of room beside a shorter second row type its outer letters. */
  hasTouchableMargins?: boolean;
  /** Of shift and backspace. Unless it is the usual 1.5, they stand close to the letters. */
  shiftFlex?: number;
  /** Between them and the letters. It types the nearest one. */
  shiftGap?: Pick<KeyRecord, "width" | "flex">;
}

const DEFAULT_SHIFT_FLEX = 1.5;
/** In rows of more than seven letters. */
const SMALL_ICON_SIZE = 16;

/** Three rows of letters, with shift and backspace around the last. */
export function createLetterRows(
  rows: LetterRows,
  {
    hasTouchableMargins = false,
    shiftFlex = DEFAULT_SHIFT_FLEX,
    shiftGap = { width: 2 },
  }: LetterRowOptions = {},
  toKey: (text: string) => KeyDefinition = (text) => text,
): KeyDefinition[][] {
  const [first = [], second = [], third = []] = rows.map((row) => parseCharacters(row).map(toKey));
  const hasMargins = second.length < first.length;
  const iconSize = third.length > 7 ? SMALL_ICON_SIZE : undefined;
  return [
    first,
    hasMargins ? addSpacersAround({ flex: 0.5 }, second, hasTouchableMargins) : second,
    [
      createShiftKey(shiftFlex, iconSize),
      ...(shiftFlex === DEFAULT_SHIFT_FLEX ? addSpacersAround(shiftGap, third) : third),
      createBackspaceKey(shiftFlex, iconSize),
    ],
  ];
}

/** Sets keys between two spacers, whose touches go to the key beside them. */
export function addSpacersAround(
  size: Pick<KeyRecord, "width" | "flex">,
  keys: KeyDefinition[],
  shouldDelegateTouches = true,
): KeyDefinition[] {
  const createSpacer = (adjacentKey: KeyDefinition = ""): KeyRecord => ({
    type: "spacer",
    ...size,
    ...(shouldDelegateTouches && {
      delegateKey: typeof adjacentKey === "string" ? adjacentKey : adjacentKey.value,
    }),
  });
  return [createSpacer(keys[0]), ...keys, createSpacer(keys.at(-1))];
}
