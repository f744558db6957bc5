import { extendTailwindMerge } from "tailwind-merge";
import { fontSizes, lineHeights, spacings } from "./sizes";

/**
 * Joins class names; of those that set the same thing the later one counts. So a
 * caller's own win over those of a control.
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
