import type { CharacterCasePadding, KeyDefinition, KeyRecord } from "../InputMethod";
import { createBackspaceKey, createShiftKey } from "./functionKeys";
import { parseCharacters } from "./parseCharacters";

/**
 * Places lowercase letters slightly higher than uppercase ones, so that both appear vertically
 * centred.
 */
export const CHARACTER_CASE_PADDING: CharacterCasePadding = {
  lowercase: { paddingTop: 3, paddingBottom: 8.75 },
  uppercase: { paddingTop: 6, paddingBottom: 5.75 },
};

/** The letters of each row, separated by spaces. */
export type LetterRows = readonly [first: string, second: string, third: string];

export const QWERTY_LETTER_ROWS: LetterRows = [
  "q w e r t y u i o p",
  "a s d f g h j k l",
  "z x c v b n m",
];

/** Options for shift, backspace and the gaps next to the letters. */
export interface LetterRowOptions {
  /** Whether touching the gap at either end of a shorter second row presses the nearest letter. */
  hasTouchableMargins?: boolean;
  /**
   * Relative width of shift and backspace. If this isn't the default width, there are no gaps
   * between these keys and the letters.
   */
  shiftFlex?: number;
  /**
   * Width of the gaps between the letters and shift or backspace. Touching a gap presses the
   * nearest letter.
   */
  shiftGap?: Pick<KeyRecord, "width" | "flex">;
}

const DEFAULT_SHIFT_FLEX = 1.5;
/** Size of the shift and backspace icons if their row has more than seven letters. */
const SMALL_ICON_SIZE = 16;

/** Creates three rows of letters, with shift and backspace at the ends of the last row. */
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

/**
 * Adds a spacer before the first key and after the last one. By default, touching a spacer presses
 * the key next to it.
 */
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
