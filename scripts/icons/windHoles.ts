import type { Command } from "pathkit-wasm";
import { contoursOf, cornersOf, edgesOf, type Point, pointsOf, turnsAround } from "./contours";

const CLOSE = 5;

/**
 * Skia leaves holes to the even-odd rule. This turns them the other way round
 * than what is around them, so that they stay holes under both rules.
 */
export function windHoles(commands: Command[]): Command[] {
  const contours = contoursOf(commands);
  const corners = contours.map(cornersOf);
  return contours.flatMap((contour, index) => {
    const own = corners[index] as Point[];
    const around = corners.filter((other) => other !== own && turnsAround(other, own[0] as Point));
    const isHole = around.length % 2 === 1;
    return area(own) > 0 === isHole ? reversed(contour) : contour;
  });
}

const area = (corners: Point[]) =>
  edgesOf(corners).reduce((sum, [from, to]) => sum + from[0] * to[1] - to[0] * from[1], 0);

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
