import { ROW_HEIGHT } from "./bubbleRow";

interface BubbleShape {
  menuBodyX: number;
  menuWidth: number;
  keyX: number;
  keyWidth: number;
  /** Of the row and the key together. */
  shellHeight: number;
}

const CORNER = ROW_HEIGHT / 2;
/** Of the hollow where the key's left side meets the row. */
const FILLET = 24;
/** From its corner to the control points that make a cubic curve of this radius round. */
const CONTROL = 10.7452;

/** One outline around the row and the key on which it stands. */
export function buildSymbolBubblePath(shape: BubbleShape): string {
  const { menuBodyX: left, menuWidth, keyX, keyWidth, shellHeight: bottom } = shape;
  const right = left + menuWidth;
  const keyCorner = Math.min(keyWidth / 2, (bottom - ROW_HEIGHT) / 2);
  const arc = (radius: number, x: number, y: number) => `A ${radius} ${radius} 0 0 1 ${x} ${y}`;
  return [
    `M ${left + CORNER} 0 H ${right - CORNER}`,
    arc(CORNER, right, CORNER),
    `V ${bottom - keyCorner}`,
    arc(keyCorner, right - keyCorner, bottom),
    `H ${keyX + keyCorner}`,
    arc(keyCorner, keyX, bottom - keyCorner),
    `V ${ROW_HEIGHT + FILLET}`,
    `C ${keyX} ${ROW_HEIGHT + CONTROL} ${keyX - CONTROL} ${ROW_HEIGHT} ${keyX - FILLET} ${ROW_HEIGHT}`,
    `H ${left + CORNER}`,
    arc(CORNER, left, CORNER),
    arc(CORNER, left + CORNER, 0),
    "Z",
  ].join(" ");
}
