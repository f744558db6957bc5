import type { Command } from "pathkit-wasm";
import {
  flattenContour,
  getPoints,
  getPolygonEdges,
  getWindingNumber,
  PATH_VERBS,
  type Point,
  splitContours,
} from "./contours";

/**
 * Reverses contours where necessary, so that each hole runs in the opposite direction to the
 * contour around it. The path then looks the same with both SVG fill rules. Skia's own paths are
 * correct only with "evenodd".
 */
export function reverseHoles(commands: Command[]): Command[] {
  const contours = splitContours(commands);
  const corners = contours.map(flattenContour);
  return contours.flatMap((contour, index) => {
    const currentCorners = corners[index] as Point[];
    const enclosingContours = corners.filter(
      (other) => other !== currentCorners && getWindingNumber(other, currentCorners[0] as Point),
    );
    const isHole = enclosingContours.length % 2 === 1;
    return getSignedArea(currentCorners) > 0 === isHole ? reverseContour(contour) : contour;
  });
}

const getSignedArea = (corners: Point[]) =>
  getPolygonEdges(corners).reduce((sum, [from, to]) => sum + from[0] * to[1] - to[0] * from[1], 0);

function reverseContour(contour: Command[]): Command[] {
  const segments = contour.filter(([verb]) => verb !== PATH_VERBS.CLOSE);
  const endpoints = segments.map((command) => getPoints(command).at(-1) as Point);
  const result: Command[] = [[PATH_VERBS.MOVE, ...(endpoints.at(-1) as Point)]];
  for (let index = segments.length - 1; index > 0; index--) {
    const command = segments[index] as Command;
    const controlPoints = getPoints(command).slice(0, -1).reverse();
    const weight = command[0] === PATH_VERBS.CONIC ? command.slice(-1) : [];
    result.push([
      command[0],
      ...controlPoints.flat(),
      ...(endpoints[index - 1] as Point),
      ...weight,
    ]);
  }
  return [...result, [PATH_VERBS.CLOSE]];
}
