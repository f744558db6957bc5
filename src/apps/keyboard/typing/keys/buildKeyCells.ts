import type {
  GridLayoutView,
  KeyboardLayoutView,
  KeyDefinition,
  RowLayoutView,
} from "../../../../input-methods/InputMethod";
import { GLOBAL_HEADER_HEIGHT, GLOBAL_HEADER_TOP } from "../../shell/header/headerLayout";
import type { KeyLayout } from "../../shell/KeyLayout";
import { type InputKey, toInputKey } from "./InputKey";

/** Key with its position in the grid. */
export interface InputKeyCell {
  /** Index of the key in its view. */
  cellKey: number;
  key: InputKey;
  layout: KeyLayout;
  /**
   * How far the touch area extends beyond each edge of the key, so that there are no gaps between
   * keys.
   */
  hitSlop: { x: number; y: number };
}

export interface Size {
  width: number;
  height: number;
}

/** Distance from the top of the keyboard to the keys, which begin below the header. */
export const INPUT_KEY_GRID_TOP = GLOBAL_HEADER_TOP + GLOBAL_HEADER_HEIGHT;
const SIDE_MARGIN = 8;
const COLUMN_GAP = 6;
const ROW_GAP = 11;

/**
 * Calculates the positions of a view's keys in a grid of the given size. Returns no keys until the
 * grid has been measured.
 */
export function buildKeyCells(view: KeyboardLayoutView, { width, height }: Size): InputKeyCell[] {
  const { columnGap = COLUMN_GAP, rowGap = ROW_GAP } = view;
  const innerWidth = width - 2 * SIDE_MARGIN;
  if (innerWidth <= 0 || height <= 0) return [];
  const placeKeys = "rows" in view ? placeRows : placeGrid;
  const placedKeys = placeKeys(
    view as RowLayoutView & GridLayoutView,
    innerWidth,
    height,
    columnGap,
    rowGap,
  );
  return placedKeys.map(({ key, left, top, ...size }, cellKey) => ({
    cellKey,
    key: toInputKey(key),
    layout: { x: SIDE_MARGIN + left, y: INPUT_KEY_GRID_TOP + top, ...size },
    hitSlop: { x: columnGap / 2, y: rowGap / 2 },
  }));
}

interface PlacedKey extends Size {
  key: KeyDefinition;
  left: number;
  top: number;
}

/** Returns the length of one of `count` equal parts with gaps between them. */
const divideWithGaps = (totalLength: number, count: number, gap: number) =>
  (totalLength - (count - 1) * gap) / count;

/**
 * Calculates the positions of the keys in a layout with rows. Keys without a fixed width share the
 * remaining width of their row.
 */
function placeRows(
  { rows }: RowLayoutView,
  width: number,
  height: number,
  columnGap: number,
  rowGap: number,
): PlacedKey[] {
  const rowHeight = divideWithGaps(height, rows.length, rowGap);
  return rows.flatMap((row, rowIndex) => {
    const keySizes = row.map((key) => (typeof key === "string" ? { flex: 1 } : key));
    const sumSizes = (getValue: (size: { width?: number; flex?: number }) => number) =>
      keySizes.reduce((sum, size) => sum + getValue(size), 0);
    const totalFixedWidth = sumSizes((size) => size.width ?? 0);
    const totalFlex = sumSizes((size) => (size.width === undefined ? (size.flex ?? 1) : 0));
    const widthPerFlex = (width - (row.length - 1) * columnGap - totalFixedWidth) / totalFlex;
    let left = 0;
    return row.map((key, keyIndex) => {
      const { width: fixedWidth, flex = 1 } = keySizes[keyIndex] as {
        width?: number;
        flex?: number;
      };
      const placedKey = {
        key,
        left,
        top: rowIndex * (rowHeight + rowGap),
        width: fixedWidth ?? flex * widthPerFlex,
        height: rowHeight,
      };
      left += placedKey.width + columnGap;
      return placedKey;
    });
  });
}

function placeGrid(
  { cells, columnCount, rowCount }: GridLayoutView,
  width: number,
  height: number,
  columnGap: number,
  rowGap: number,
): PlacedKey[] {
  const columnStep = divideWithGaps(width, columnCount, columnGap) + columnGap;
  const rowStep = divideWithGaps(height, rowCount, rowGap) + rowGap;
  return cells.map((cell) => ({
    key: cell.key,
    left: cell.column * columnStep,
    top: cell.row * rowStep,
    width: cell.columnSpan * columnStep - columnGap,
    height: cell.rowSpan * rowStep - rowGap,
  }));
}
