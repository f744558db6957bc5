import { expect, it } from "vitest";
import { generateIcons } from "../../../scripts/icons/generateIcons";
import generatedAppIcons from "./appIcons.json";
import { appIcons } from "./drawings/appIcons";
import { keyboardIcons } from "./drawings/keyboardIcons";
import generatedKeyboardIcons from "./keyboardIcons.json";

/** Returns the endpoints of all lines and curves in an SVG path. */
function getEndpoints(path: string): [x: number, y: number][] {
  const endpoints: [number, number][] = [];
  let [x, y] = [0, 0];
  for (const [, command, values = ""] of path.matchAll(/([Mlhvaqcz])([^Mlhvaqcz]*)/g)) {
    const numbers = (values.match(/-?(\d+\.?\d*|\.\d+)/g) ?? []).map(Number);
    const [dx = 0, dy = 0] = numbers.slice(-2);
    if (command === "M") [x, y] = [dx, dy];
    else if (command === "h") x += dx;
    else if (command === "v") y += dx;
    else if (command !== "z") [x, y] = [x + dx, y + dy];
    endpoints.push([x, y]);
  }
  return endpoints;
}

it.each([
  ["main app", appIcons, generatedAppIcons],
  ["keyboard", keyboardIcons, generatedKeyboardIcons],
])(
  "the generated icons of the %s are up to date (if not, run npm run build:icons)",
  (_, drawings, generatedIcons) => {
    expect(JSON.parse(JSON.stringify(generateIcons(drawings)))).toEqual(generatedIcons);
  },
);

it("no icon extends beyond its view box", () => {
  const clippedIcons = Object.entries({ ...generatedAppIcons, ...generatedKeyboardIcons }).filter(
    ([, { box, shapes }]) =>
      shapes
        .flatMap((shape) => ("path" in shape ? getEndpoints(String(shape.path)) : []))
        .some(
          ([x, y]) =>
            Math.min(x, y) < -0.05 || x > Number(box[0]) + 0.05 || y > Number(box[1]) + 0.05,
        ),
  );
  expect(clippedIcons.map(([name]) => name)).toEqual([]);
});
