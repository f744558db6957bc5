/** Shape of lines and areas that are combined into one filled path. */
export interface Outline {
  /** SVG path data of straight lines and circular arcs. They are drawn with `width`. */
  line?: string;
  /** SVG path data of filled areas. */
  area?: string;
  /** Path data of lines that are cut out of the shape. */
  cutLine?: string;
  /** Path data of areas that are cut out of the shape. */
  cutArea?: string;
  /** Line width of this shape. The default is the line width of the whole icon. */
  width?: number;
  /** Scale and offset of the path data, for example if it was drawn for an icon of another size. */
  transform?: readonly [scale: number, x: number, y: number];
  /** Fills the path according to the even-odd rule. */
  evenOdd?: true;
  /** Fixed colour that callers can't change. */
  fill?: string | Gradient;
  opacity?: number;
}

export interface Gradient {
  from: readonly [x: number, y: number, color: string];
  to: readonly [x: number, y: number, color: string];
}

/**
 * Line that is rendered as a stroke instead of a filled path. Its colour is the caller's `stroke`
 * instead of `fill`.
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
 * Returns the line width for an icon with the given view box. Makes icons of different sizes look
 * equally bold if each is displayed at its original size.
 */
export function getLineWidth([width, height]: Drawing["box"]): number {
  const size = Math.max(width, height);
  return size <= 14 ? 1.35 : size <= 17 ? 1.5 : size <= 25 ? 1.7 : size / 14;
}
