import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import init, { type Path } from "pathkit-wasm";
import { type Drawing, getLineWidth, type Outline } from "../../src/ui/icons/drawings/Drawing";
import { coversSameArea } from "./coversSameArea";
import { createStrokeOutline } from "./createStrokeOutline";
import { formatPathData } from "./formatPathData";
import { reverseHoles } from "./reverseHoles";

const pathKitWasm = readFileSync(
  createRequire(import.meta.url).resolve("pathkit-wasm/bin/pathkit.wasm"),
);
const pathKit = await init({
  locateFile: () => `data:application/wasm;base64,${pathKitWasm.toString("base64")}`,
});

/** Combines all lines and areas of a shape into one filled outline without overlaps. */
export function createOutlinePath(outline: Outline, box: Drawing["box"]): string {
  const { line = "", area = "", cutLine = "", cutArea = "" } = outline;
  const { transform: [scale, x, y] = [1, 0, 0], width = getLineWidth(box) } = outline;
  const filledPaths = [createStrokeOutline(line, width), area];
  const cutPaths = [createStrokeOutline(cutLine, width), cutArea];

  const path = pathKit.FromSVGString("");
  for (const part of filledPaths) path.op(simplifyPath(part), pathKit.PathOp.UNION);
  for (const part of cutPaths) path.op(simplifyPath(part), pathKit.PathOp.DIFFERENCE);
  const commands = reverseHoles(path.toCmds());
  // Skia sometimes returns a wrong path if many lines meet at one point.
  if (!coversSameArea(commands, parsePathCommands(filledPaths), parsePathCommands(cutPaths))) {
    throw new Error(
      `Skia can't combine the paths of this shape. Move one of their points slightly: ${JSON.stringify(outline)}`,
    );
  }
  return formatPathData(reverseHoles(path.transform(scale, 0, x, 0, scale, y, 0, 0, 1).toCmds()));
}

const simplifyPath = (path: string): Path => pathKit.FromSVGString(path).simplify();
const parsePathCommands = (parts: string[]) => pathKit.FromSVGString(parts.join("")).toCmds();
