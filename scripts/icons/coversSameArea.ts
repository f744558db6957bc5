import type { Command } from "pathkit-wasm";
import { flattenContour, getWindingNumber, type Point, splitContours } from "./contours";

/** Number of test points in each row and column. This is enough to detect a missing part. */
const GRID_SIZE = 40;
/** Share of test points that may differ, because the polygons are inaccurate near the edges. */
const MAX_MISMATCH_RATIO = 0.02;

/** Whether the outline covers the same area as the filled paths without the cut-out paths. */
export function coversSameArea(outline: Command[], filled: Command[], cutOut: Command[]): boolean {
  const [outlineContours, filledContours, cutContours] = [outline, filled, cutOut].map((commands) =>
    splitContours(commands).map(flattenContour),
  ) as [Point[][], Point[][], Point[][]];
  const containsPoint = (contours: Point[][], point: Point) =>
    contours.reduce((sum, corners) => sum + getWindingNumber(corners, point), 0) !== 0;

  const [xs, ys] = [0, 1].map((axis) =>
    filledContours.flat().map((point) => point[axis] as number),
  );
  const getGridCoordinate = (values: number[], step: number) => {
    const [low, high] = [Math.min(...values), Math.max(...values)];
    return low + ((high - low) * (step + 0.5)) / GRID_SIZE;
  };
  let mismatches = 0;
  for (let index = 0; index < GRID_SIZE ** 2; index++) {
    const point: Point = [
      getGridCoordinate(xs as number[], index % GRID_SIZE),
      getGridCoordinate(ys as number[], Math.floor(index / GRID_SIZE)),
    ];
    const shouldBeFilled =
      containsPoint(filledContours, point) && !containsPoint(cutContours, point);
    if (containsPoint(outlineContours, point) !== shouldBeFilled) mismatches++;
  }
  return mismatches < MAX_MISMATCH_RATIO * GRID_SIZE ** 2;
}
