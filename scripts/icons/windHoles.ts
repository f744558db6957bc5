import type { Command } from "pathkit-wasm";

type Point = readonly [x: number, y: number];

const CLOSE = 5;
/** Where a curve is looked at, on its way from 0 to 1. */
const STEPS = [0.25, 0.5, 0.75, 1];

/**
 * Skia leaves holes to the even-odd rule. This turns them the other way round
 * than what is around them, so that they stay holes under both rules.
 */
export function windHoles(commands: Command[]): Command[] {
  const contours: Command[][] = [];
  for (const command of commands) {
    if (command[0] === 0) contours.push([]);
    contours.at(-1)?.push(command);
  }
  const corners = contours.map(polygonOf);
  return contours.flatMap((contour, index) => {
    const own = corners[index] as Point[];
    const around = corners.filter((other) => other !== own && contains(other, own[0] as Point));
    const isHole = around.length % 2 === 1;
    return area(own) > 0 === isHole ? reversed(contour) : contour;
  });
}

const pointsOf = ([verb, ...numbers]: Command): Point[] => {
  const count = verb === 3 ? 2 : numbers.length / 2;
  return Array.from({ length: count }, (_, index) => [
    numbers[2 * index] as number,
    numbers[2 * index + 1] as number,
  ]);
};

/** Close enough to tell the inside from the outside. */
function polygonOf(contour: Command[]): Point[] {
  const result: Point[] = [];
  for (const command of contour) {
    const points = pointsOf(command);
    const start = result.at(-1);
    if (points.length < 2 || !start) result.push(...points);
    else for (const step of STEPS) result.push(along([start, ...points], step));
  }
  return result;
}

/** A point of the curve with these control points. */
function along(points: readonly Point[], step: number): Point {
  const [first] = points;
  if (points.length === 1) return first as Point;
  const between = points.slice(1).map((to, index): Point => {
    const from = points[index] as Point;
    return [from[0] + (to[0] - from[0]) * step, from[1] + (to[1] - from[1]) * step];
  });
  return along(between, step);
}

const edges = (corners: Point[]) =>
  corners.map((from, index) => [from, corners[(index + 1) % corners.length] as Point] as const);

const area = (corners: Point[]) =>
  edges(corners).reduce((sum, [from, to]) => sum + from[0] * to[1] - to[0] * from[1], 0);

function contains(corners: Point[], [x, y]: Point): boolean {
  const crossed = edges(corners).filter(
    ([from, to]) =>
      from[1] > y !== to[1] > y &&
      x < from[0] + ((y - from[1]) / (to[1] - from[1])) * (to[0] - from[0]),
  );
  return crossed.length % 2 === 1;
}

function reversed(contour: Command[]): Command[] {
  const drawn = contour.filter(([verb]) => verb !== CLOSE);
  const ends = drawn.map((command) => pointsOf(command).at(-1) as Point);
  const result: Command[] = [[0, ...(ends.at(-1) as Point)]];
  for (let index = drawn.length - 1; index > 0; index--) {
    const command = drawn[index] as Command;
    const controls = pointsOf(command).slice(0, -1).reverse();
    const weight = command[0] === 3 ? command.slice(-1) : [];
    result.push([command[0], ...controls.flat(), ...(ends[index - 1] as Point), ...weight]);
  }
  return [...result, [CLOSE]];
}
