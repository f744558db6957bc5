import type { Command } from "pathkit-wasm";
import { contoursOf, cornersOf, type Point, turnsAround } from "./contours";

/** Points to a side; enough to see that a part is missing. */
const GRID = 40;
/** Beside the edges the corners are no exact measure. */
const ALLOWED = 0.02;

/** Whether the outline fills what is drawn and leaves out what is cut away. */
export function isSameGround(outline: Command[], drawn: Command[], cut: Command[]): boolean {
  const [made, wanted, unwanted] = [outline, drawn, cut].map((commands) =>
    contoursOf(commands).map(cornersOf),
  ) as [Point[][], Point[][], Point[][]];
  const isIn = (contours: Point[][], point: Point) =>
    contours.reduce((sum, corners) => sum + turnsAround(corners, point), 0) !== 0;

  const [xs, ys] = [0, 1].map((side) => wanted.flat().map((point) => point[side] as number));
  const place = (values: number[], step: number) => {
    const [low, high] = [Math.min(...values), Math.max(...values)];
    return low + ((high - low) * (step + 0.5)) / GRID;
  };
  let wrong = 0;
  for (let index = 0; index < GRID ** 2; index++) {
    const point: Point = [
      place(xs as number[], index % GRID),
      place(ys as number[], Math.floor(index / GRID)),
    ];
    const isWanted = isIn(wanted, point) && !isIn(unwanted, point);
    if (isIn(made, point) !== isWanted) wrong++;
  }
  return wrong < ALLOWED * GRID ** 2;
}
