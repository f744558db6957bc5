import type { Command } from "pathkit-wasm";

export type Point = readonly [x: number, y: number];

/** Skia's numbers for the path commands. */
export const PATH_VERBS = { MOVE: 0, LINE: 1, QUADRATIC: 2, CONIC: 3, CUBIC: 4, CLOSE: 5 };

/** Positions (0 to 1) at which a curve is sampled for the polygon. */
const CURVE_SAMPLE_POSITIONS = Array.from({ length: 8 }, (_, index) => (index + 1) / 8);

export function splitContours(commands: Command[]): Command[][] {
  const contours: Command[][] = [];
  for (const command of commands) {
    if (command[0] === PATH_VERBS.MOVE) contours.push([]);
    contours.at(-1)?.push(command);
  }
  return contours;
}

/** Returns the control points of a command, followed by its end point. */
export function getPoints([verb, ...numbers]: Command): Point[] {
  const count = verb === PATH_VERBS.CONIC ? 2 : numbers.length / 2;
  return Array.from({ length: count }, (_, index) => [
    numbers[2 * index] as number,
    numbers[2 * index + 1] as number,
  ]);
}

/**
 * Approximates a contour by a polygon. This is accurate enough to tell whether a point is inside.
 */
export function flattenContour(contour: Command[]): Point[] {
  const result: Point[] = [];
  for (const command of contour) {
    const points = getPoints(command);
    const start = result.at(-1);
    const weight = command[0] === PATH_VERBS.CONIC ? (command.at(-1) as number) : 1;
    if (points.length < 2 || !start) result.push(...points);
    else
      for (const step of CURVE_SAMPLE_POSITIONS)
        result.push(getCurvePoint([start, ...points], step, weight));
  }
  return result;
}

/**
 * Returns the point at `progress`, from 0 to 1, on a Bézier curve. `weight` is the weight of the
 * control points between its ends.
 */
function getCurvePoint(points: Point[], progress: number, weight: number): Point {
  const last = points.length - 1;
  const weights = points.map((_, index) => {
    const isMiddlePoint = index > 0 && index < last;
    return (
      (isMiddlePoint ? last * weight : 1) * progress ** index * (1 - progress) ** (last - index)
    );
  });
  const totalWeight = weights.reduce((sum, share) => sum + share, 0);
  const getCoordinate = (axis: 0 | 1) =>
    points.reduce((sum, point, index) => sum + point[axis] * (weights[index] as number), 0) /
    totalWeight;
  return [getCoordinate(0), getCoordinate(1)];
}

export const getPolygonEdges = (corners: Point[]) =>
  corners.map((from, index) => [from, corners[(index + 1) % corners.length] as Point] as const);

/** Returns how many times the contour winds clockwise around the point. */
export function getWindingNumber(corners: Point[], [x, y]: Point): number {
  let windingNumber = 0;
  for (const [from, to] of getPolygonEdges(corners)) {
    if (from[1] > y === to[1] > y) continue;
    const crossing = from[0] + ((y - from[1]) / (to[1] - from[1])) * (to[0] - from[0]);
    if (x < crossing) windingNumber += to[1] > from[1] ? 1 : -1;
  }
  return windingNumber;
}
