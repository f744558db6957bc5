/** Shape whose lines and areas are combined into one filled path. */
export interface Outline {
  /** Path data of straight lines and circular arcs, drawn with the line width of the icon. */
  line?: string;
  /** Path data of filled areas. */
  area?: string;
  /** Lines that are cut out of the shape. */
  /** Areas that are cut out of the shape. */
  cutLine?: string;
  cutArea?: string;
  /** Replaces the line width of the icon. */
  width?: number;
  /** Scale and offset, for path data from a drawing of another size. */
  transform?: readonly [scale: number, x: number, y: number];
  /** Fills the path by the even-odd rule. */
  evenOdd?: true;
  /** Colour that callers can't change. */
  fill?: string | Gradient;
  opacity?: number;
}

export interface Gradient {
  from: readonly [x: number, y: number, color: string];
  to: readonly [x: number, y: number, color: string];
}

/**
 * Line that isn't converted to a filled path. It has the caller's stroke colour instead of the fill
 * colour.
 */
export interface Stroke {
  stroke: string;
  width: number;
}

export interface Rectangle {
  rectangle: readonly [x: number, y: number, width: number, height: number, radius: number];
  fill: string;
  /** Adds a border of one unit in the caller's stroke colour. */
  edge?: true;
}

export interface Drawing {
  /** Width and height of the view box. */
  box: readonly [width: number, height: number];
  shapes: readonly (Outline | Stroke | Rectangle)[];
}

/**
 * Returns the line width for a view box. Icons of different sizes look equally bold when each is
 * displayed at its own size.
 */
export function getLineWidth([width, height]: Drawing["box"]): number {
  const size = Math.max(width, height);
  return size <= 14 ? 1.35 : size <= 17 ? 1.5 : size <= 25 ? 1.7 : size / 14;
}
