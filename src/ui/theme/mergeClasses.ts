import { extendTailwindMerge } from "tailwind-merge";
import { fontSizes, lineHeights, spacings } from "./sizes";

/**
 * Joins class names. If two classes set the same property, only the later one remains. This lets
 * callers override the class names of a control.
 */
export const mergeClasses = extendTailwindMerge({
  extend: {
    theme: { spacing: Object.keys(spacings) },
    classGroups: {
      "font-size": [{ text: Object.keys(fontSizes) }],
      leading: [{ leading: Object.keys(lineHeights) }],
    },
  },
});
