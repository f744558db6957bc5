import type { Command } from "pathkit-wasm";
import { PATH_VERBS, type Point } from "./contours";

/**
 * Returns SVG path data that is as short as possible: relative coordinates with two decimals, and
 * arcs instead of Skia's conic curves.
 */
export function formatPathData(commands: Command[]): string {
  let result = "";
  let currentPoint: Point = [0, 0];
  for (const [verb, ...numbers] of commands) {
    const isConic = verb === PATH_VERBS.CONIC;
    const end = (isConic ? numbers.slice(2, 4) : numbers.slice(-2)).map(round) as unknown as Point;
    const [x, y] = [round(end[0] - currentPoint[0]), round(end[1] - currentPoint[1])];
    if (verb === PATH_VERBS.CLOSE) result += "z";
    else if (verb === PATH_VERBS.MOVE) result += `M${joinNumbers(end)}`;
    else if (x === 0 && y === 0) continue;
    else if (isConic)
      result += `a${joinNumbers([...getArcParameters(currentPoint, numbers), x, y])}`;
    else if (verb === PATH_VERBS.LINE)
      result +=
        x === 0
          ? `v${joinNumbers([y])}`
          : y === 0
            ? `h${joinNumbers([x])}`
            : `l${joinNumbers([x, y])}`;
    else {
      const [fromX, fromY] = currentPoint;
      const relative = numbers.map((value, index) => round(value - (index % 2 ? fromY : fromX)));
      result += `${verb === PATH_VERBS.QUADRATIC ? "q" : "c"}${joinNumbers(relative)}`;
    }
    if (verb !== PATH_VERBS.CLOSE) currentPoint = end;
  }
  return result;
}

const round = (value: number) => Math.round(value * 100) / 100;

/** Joins numbers with spaces, but omits the space before a minus sign. */
const joinNumbers = (numbers: readonly number[]) =>
  numbers
    .map((value) => String(value).replace(/^(-?)0\./, "$1."))
    .reduce((text, value) => (value.startsWith("-") ? text + value : `${text} ${value}`));

/**
 * Returns the radii, rotation and flags of the SVG arc that replaces a conic curve. All conic
 * curves in the icons are parts of circles.
 */
function getArcParameters(
  [x0, y0]: Point,
  [x1 = 0, y1 = 0, x2 = 0, y2 = 0, weight = 1]: number[],
): number[] {
  // The weight is the cosine of half the angle that the arc spans.
  const radius = round((Math.hypot(x2 - x1, y2 - y1) * weight) / Math.sqrt(1 - weight ** 2));
  const isClockwise = (x1 - x0) * (y2 - y1) > (y1 - y0) * (x2 - x1);
  return [radius, radius, 0, 0, isClockwise ? 1 : 0];
}
