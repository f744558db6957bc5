import { expect, it } from "vitest";
import { madeIcons } from "../../../scripts/icons/madeIcons";
import madeAppIcons from "./appIcons.json";
import { appIcons } from "./drawings/appIcons";
import { keyboardIcons } from "./drawings/keyboardIcons";
import madeKeyboardIcons from "./keyboardIcons.json";

/** Where the lines of an outline end, in the icon's own units. */
function placesIn(path: string): [x: number, y: number][] {
  const places: [number, number][] = [];
  let [x, y] = [0, 0];
  for (const [, command, values = ""] of path.matchAll(/([Mlhvaqcz])([^Mlhvaqcz]*)/g)) {
    const numbers = (values.match(/-?(\d+\.?\d*|\.\d+)/g) ?? []).map(Number);
    const [dx = 0, dy = 0] = numbers.slice(-2);
    if (command === "M") [x, y] = [dx, dy];
    else if (command === "h") x += dx;
    else if (command === "v") y += dx;
    else if (command !== "z") [x, y] = [x + dx, y + dy];
    places.push([x, y]);
  }
  return places;
}

it.each([
  ["main app", appIcons, madeAppIcons],
  ["keyboard", keyboardIcons, madeKeyboardIcons],
])("shows the %s's icons as they are drawn now (npm run icons)", (_, drawings, made) => {
  expect(JSON.parse(JSON.stringify(madeIcons(drawings)))).toEqual(made);
});

it("cuts off no icon at the edge of its ground", () => {
  const cut = Object.entries({ ...madeAppIcons, ...madeKeyboardIcons }).filter(
    ([, { box, shapes }]) =>
      shapes
        .flatMap((shape) => ("path" in shape ? placesIn(String(shape.path)) : []))
        .some(
          ([x, y]) =>
            Math.min(x, y) < -0.05 || x > Number(box[0]) + 0.05 || y > Number(box[1]) + 0.05,
        ),
  );
  expect(cut.map(([name]) => name)).toEqual([]);
});
