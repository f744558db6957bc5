import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import init, { type Command, type Path } from "pathkit-wasm";
import { type Drawing, lineWidth, type Outline } from "../../src/ui/icons/drawings/Drawing";
import { isSameGround } from "./isSameGround";
import { strokeOutline } from "./strokeOutline";
import { windHoles } from "./windHoles";

const wasm = readFileSync(createRequire(import.meta.url).resolve("pathkit-wasm/bin/pathkit.wasm"));
const paths = await init({
  locateFile: () => `data:application/wasm;base64,${wasm.toString("base64")}`,
});

/** One filled outline without overlaps for all that it is drawn with. */
export function outlinePath(outline: Outline, box: Drawing["box"]): string {
  const { line = "", area = "", cutLine = "", cutArea = "" } = outline;
  const { placed: [scale, x, y] = [1, 0, 0], width = lineWidth(box) } = outline;
  const drawn = [strokeOutline(line, width), area];
  const cut = [strokeOutline(cutLine, width), cutArea];

  const path = paths.FromSVGString("");
  for (const part of drawn) path.op(simple(part), paths.PathOp.UNION);
  for (const part of cut) path.op(simple(part), paths.PathOp.DIFFERENCE);
  const commands = windHoles(path.toCmds());
  // Skia loses its way now and then where many lines meet in one point.
  if (!isSameGround(commands, commandsOf(drawn), commandsOf(cut))) {
    throw new Error(`Move a point of this drawing by a hair: ${JSON.stringify(outline)}`);
  }
  return write(windHoles(path.transform(scale, 0, x, 0, scale, y, 0, 0, 1).toCmds()));
}

const simple = (path: string): Path => paths.FromSVGString(path).simplify();
const commandsOf = (parts: string[]) => paths.FromSVGString(parts.join("")).toCmds();

const VERBS = ["M", "L", "Q", "CONIC", "C", "Z"];

/** Short path data: relative, with two decimals, and with the arcs that Skia keeps as conics. */
function write(commands: Command[]): string {
  let result = "";
  let place = [0, 0];
  const near = (value: number) => Math.round(value * 100) / 100;
  const relative = (...numbers: number[]) =>
    numbers.map((value, index) => near(value - (place[index % 2] as number)));
  for (const [verb, ...numbers] of commands) {
    const name = VERBS[verb] as string;
    if (name === "Z") {
      result += "z";
      continue;
    }
    const end = (name === "CONIC" ? numbers.slice(2, 4) : numbers.slice(-2)).map(near);
    if (name === "M") result += `M${join(end)}`;
    else if (end[0] === place[0] && end[1] === place[1]) continue;
    else if (name === "CONIC") {
      const { radius, sweep } = arcOf(place as Numbers, numbers as Numbers);
      result += `a${join([near(radius), near(radius), 0, 0, sweep, ...relative(...end)])}`;
    } else if (end[0] === place[0] && name === "L")
      result += `v${join(relative(0, end[1] as number).slice(1))}`;
    else if (end[1] === place[1] && name === "L") result += `h${join(relative(end[0] as number))}`;
    else result += `${name.toLowerCase()}${join(relative(...numbers))}`;
    place = end;
  }
  return result;
}

const join = (numbers: number[]) =>
  numbers
    .map((value) => String(value).replace(/^(-?)0\./, "$1."))
    .reduce((text, value) => (value.startsWith("-") ? text + value : `${text} ${value}`));

type Numbers = [number, number, number, number, number];

/** All conics here come from circles. */
function arcOf([x0, y0]: Numbers, [x1, y1, x2, y2, weight]: Numbers) {
  const [ax, ay, bx, by] = [x1 - x0, y1 - y0, x2 - x1, y2 - y1];
  const tangent = Math.hypot(bx, by);
  // The weight is the cosine of half the angle that the arc spans.
  return {
    radius: (tangent * weight) / Math.sqrt(1 - weight ** 2),
    sweep: ax * by > ay * bx ? 1 : 0,
  };
}
