import type { Command } from "pathkit-wasm";

type Place = readonly [x: number, y: number];

/** As short as can be: relative places with two decimals, and arcs in place of Skia's conics. */
export function pathData(commands: Command[]): string {
  let result = "";
  let place: Place = [0, 0];
  for (const [verb, ...numbers] of commands) {
    const isConic = verb === 3;
    const end = (isConic ? numbers.slice(2, 4) : numbers.slice(-2)).map(near) as unknown as Place;
    const [x, y] = [near(end[0] - place[0]), near(end[1] - place[1])];
    if (verb === 5) result += "z";
    else if (verb === 0) result += `M${joined(end)}`;
    else if (x === 0 && y === 0) continue;
    else if (isConic) result += `a${joined([...arc(place, numbers), x, y])}`;
    else if (verb === 1)
      result += x === 0 ? `v${joined([y])}` : y === 0 ? `h${joined([x])}` : `l${joined([x, y])}`;
    else {
      const [fromX, fromY] = place;
      const relative = numbers.map((value, index) => near(value - (index % 2 ? fromY : fromX)));
      result += `${verb === 2 ? "q" : "c"}${joined(relative)}`;
    }
    if (verb !== 5) place = end;
  }
  return result;
}

const near = (value: number) => Math.round(value * 100) / 100;

/** A minus sign parts two numbers as well as a blank does. */
const joined = (numbers: readonly number[]) =>
  numbers
    .map((value) => String(value).replace(/^(-?)0\./, "$1."))
    .reduce((text, value) => (value.startsWith("-") ? text + value : `${text} ${value}`));

/** Radii, turn and flags of an arc; all conics here come from circles. */
function arc([x0, y0]: Place, [x1 = 0, y1 = 0, x2 = 0, y2 = 0, weight = 1]: number[]): number[] {
  // The weight is the cosine of half the angle that the arc spans.
  const radius = near((Math.hypot(x2 - x1, y2 - y1) * weight) / Math.sqrt(1 - weight ** 2));
  const isClockwise = (x1 - x0) * (y2 - y1) > (y1 - y0) * (x2 - x1);
  return [radius, radius, 0, 0, isClockwise ? 1 : 0];
}
