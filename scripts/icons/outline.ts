import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import init, { type Path } from "pathkit-wasm";
import { type Drawing, lineWidth, type Outline } from "../../src/ui/icons/drawings/Drawing";
import { isSameGround } from "./isSameGround";
import { pathData } from "./pathData";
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
  return pathData(windHoles(path.transform(scale, 0, x, 0, scale, y, 0, 0, 1).toCmds()));
}

const simple = (path: string): Path => paths.FromSVGString(path).simplify();
const commandsOf = (parts: string[]) => paths.FromSVGString(parts.join("")).toCmds();
