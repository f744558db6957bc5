import type { Drawing } from "../../src/ui/icons/drawings/Drawing";
import { createOutlinePath } from "./createOutlinePath";

/** Converts drawings to the icons that the apps render. Each `Outline` becomes one filled path. */
export function generateIcons(drawings: Record<string, Drawing>) {
  const icons = Object.entries(drawings).map(([name, { box, shapes }]) => {
    const generatedShapes = shapes.map((shape) => {
      if ("stroke" in shape || "rectangle" in shape) return shape;
      const { evenOdd, fill, opacity } = shape;
      return { path: createOutlinePath(shape, box), evenOdd, fill, opacity };
    });
    return [name, { box, shapes: generatedShapes }];
  });
  return Object.fromEntries(icons);
}
