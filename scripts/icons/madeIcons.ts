import type { Drawing } from "../../src/ui/icons/drawings/Drawing";
import { outlinePath } from "./outline";

/** What the apps draw: the same icons, with each outline as one filled path. */
export function madeIcons(drawings: Record<string, Drawing>) {
  const icons = Object.entries(drawings).map(([name, { box, shapes }]) => {
    const made = shapes.map((shape) => {
      if ("stroke" in shape || "rectangle" in shape) return shape;
      const { evenOdd, fill, opacity } = shape;
      return { path: outlinePath(shape, box), evenOdd, fill, opacity };
    });
    return [name, { box, shapes: made }];
  });
  return Object.fromEntries(icons);
}
