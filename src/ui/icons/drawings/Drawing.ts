/** An outline: all that it is drawn with becomes one filled path. */
export interface Outline {
  /** Path data of straight lines and round arcs, drawn with the icon's line. */
  line?: string;
  /** Path data that is filled. */
  area?: string;
  /** Lines and areas that are cut out of the rest. */
  cutLine?: string;
  cutArea?: string;
  /** A line width of its own. */
  width?: number;
  /** Taken over from a drawing of another size: its scale, and where its corner comes to lie. */
  transform?: readonly [scale: number, x: number, y: number];
  /** Its holes are cut by the even-odd rule. */
  evenOdd?: true;
  /** A colour that callers cannot change. */
  fill?: string | Gradient;
  opacity?: number;
}

export interface Gradient {
  from: readonly [x: number, y: number, color: string];
  to: readonly [x: number, y: number, color: string];
}

/** A line that stays one and takes the caller's stroke colour, not the fill. */
export interface Stroke {
  stroke: string;
  width: number;
}

export interface Rectangle {
  rectangle: readonly [x: number, y: number, width: number, height: number, radius: number];
  fill: string;
  /** Has an edge of one unit in the caller's stroke colour. */
  edge?: true;
}

export interface Drawing {
  /** Width and height of the ground it is drawn on. */
  box: readonly [width: number, height: number];
  shapes: readonly (Outline | Stroke | Rectangle)[];
}

/** Line widths that weigh the same when each drawing is shown at its own size. */
export function getLineWidth([width, height]: Drawing["box"]): number {
  const size = Math.max(width, height);
  return size <= 14 ? 1.35 : size <= 17 ? 1.5 : size <= 25 ? 1.7 : size / 14;
}
