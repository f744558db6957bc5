import { IS_LARGE_SCREEN, IS_STANDARD_SCREEN } from "../../../../foundation/platformConstants";

/**
 * Left (-1) or right (1) half of the keyboard. In both halves, x is the distance from the inner
 * edge of the SVG.
 */
export type KeyboardHalf = -1 | 1;

/** Distance between the keyboard's vertical centre line and the SVG in each half. */
export const CENTER_GAP = 20;

export interface Curve {
  /** Position of the curve's inner end, which is closer to the keyboard's centre line. */
  x: number;
  y: number;
  /** Horizontal and vertical distance between the inner and the outer end. */
  width: number;
  height: number;
}

/**
 * Returns the SVG path of a quarter ellipse. The path always runs from left to right, so that text
 * along it isn't upside down.
 */
export function createCurvePath(side: KeyboardHalf, { x, y, width, height }: Curve): string {
  const innerEnd = `${side * x} ${y}`;
  const outerEnd = `${side * (x + width)} ${y + height}`;
  const [start, end] = side === -1 ? [outerEnd, innerEnd] : [innerEnd, outerEnd];
  return `M${start}A${width} ${height} 0 0 1 ${end}`;
}

/** Returns a parallel curve that is closer to the centre of the ellipse. */
export const insetCurve = ({ x, y, width, height }: Curve, distance: number): Curve => ({
  x,
  y: y + distance,
  width: width - distance,
  height: height - distance,
});

/** Returns the preferred position of the text's centre, as a percentage of the curve's length. */
export function calculateTextOffset(): number {
  if (IS_LARGE_SCREEN) return 11;
  return IS_STANDARD_SCREEN ? 10 : 9;
}
