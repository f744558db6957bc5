/**
 * Class names for the text sizes. They must be written out in full, because Tailwind searches the
 * source code for class names.
 */
export const TEXT_SIZES = {
  "2xs": "text-2xs",
  xs: "text-xs",
  sm: "text-sm",
  md: "text-md",
  lg: "text-lg",
  xl: "text-xl",
  "2xl": "text-2xl",
  "3xl": "text-3xl",
  "4xl": "text-4xl",
  "5xl": "text-5xl",
  "6xl": "text-6xl",
};

export type TextSize = keyof typeof TEXT_SIZES;
