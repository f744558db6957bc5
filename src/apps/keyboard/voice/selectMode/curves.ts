import { IS_LARGE_SCREEN, IS_STANDARD_SCREEN } from "../../../../foundation/platformConstants";

/** Left or right of the keyboard's middle; x grows away from it on both. */
export type Side = -1 | 1;

/** What both sides leave free in the middle, on each side of it. */
export const MIDDLE_GAP = 20;

export interface Curve {
  /** Where it begins, beside the middle. */
  x: number;
  y: number;
  /** How far outwards and downwards it goes. */
  width: number;
  height: number;
}

/** A quarter of an ellipse, drawn from left to right so that a text on it can be read. */
export function createCurvePath(side: Side, { x, y, width, height }: Curve): string {
  const innerEnd = `${side * x} ${y}`;
  const outerEnd = `${side * (x + width)} ${y + height}`;
  const [start, end] = side === -1 ? [outerEnd, innerEnd] : [innerEnd, outerEnd];
  return `M${start}A${width} ${height} 0 0 1 ${end}`;
}

/** The same curve nearer to the ellipse's centre. */
export const insetCurve = ({ x, y, width, height }: Curve, distance: number): Curve => ({
  x,
  y: y + distance,
  width: width - distance,
  height: height - distance,
});

/** How far out the middle of a text lies, in per cent of its curve. */
export function calculateTextOffset(): number {
  if (IS_LARGE_SCREEN) return 11;
  return IS_STANDARD_SCREEN ? 10 : 9;
}
