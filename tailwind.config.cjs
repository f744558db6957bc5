const PALETTE_STEPS = [0, 50, 100, 200, 300, 400, 500, 600, 700, 800, 900, 950];
const COLOR_VARIANTS = ["main", "light", "dark"];
const COLOR_ROLES = [...COLOR_VARIANTS, "disable", "primary", "secondary", "tertiary"];
const SIZE_NAMES = ["2xs", "xs", "sm", "md", "base", "lg", "xl", "2xl", "3xl", "4xl", "5xl", "6xl"];
const HEADING_SIZES = ["h6", "h5", "h4", "h3", "h2", "h1"];
const SPACING_STEPS = [
  ...Array.from({ length: 20 }, (_, index) => (index + 1) / 2),
  11,
  12,
  13,
  14,
  15,
];

/** Maps class names to the CSS variables that `ThemeProvider` defines. */
const mapToCssVariables = (prefix, names) =>
  Object.fromEntries(
    names.map((name) => [name, `var(--${prefix}-${String(name).replace(".", "-")})`]),
  );

/**
 * The variables in `channels`, such as the steps of a palette, contain only the red, green and blue
 * values, so that a class name can add an opacity. Those in `names` are complete colours.
 */
const mapToColorVariables = (group, names, channels = PALETTE_STEPS) => ({
  ...mapToCssVariables(`color-${group}`, names),
  ...Object.fromEntries(
    channels.map((name) => [name, `rgb(var(--color-${group}-${name}) / <alpha-value>)`]),
  ),
});

/** @type {import("tailwindcss").Config} */
module.exports = {
  content: ["./src/**/*.{ts,tsx}"],
  presets: [require("nativewind/preset")],
  corePlugins: { preflight: false },
  darkMode: "class",
  theme: {
    colors: {
      transparent: "transparent",
      current: "currentColor",
      primary: mapToColorVariables("primary", [...COLOR_VARIANTS, "disable"]),
      secondary: mapToColorVariables("secondary", COLOR_VARIANTS),
      tertiary: mapToColorVariables("tertiary", COLOR_VARIANTS),
      error: mapToColorVariables("error", COLOR_VARIANTS),
      success: mapToColorVariables("success", COLOR_VARIANTS),
      warning: mapToColorVariables("warning", COLOR_VARIANTS),
      info: mapToColorVariables("info", COLOR_VARIANTS),
      accent: {
        ...mapToColorVariables("accent", COLOR_VARIANTS, []),
        soft: "rgba(31, 93, 242, 0.1)",
      },
      typography: mapToColorVariables("typography", COLOR_ROLES),
      outline: mapToColorVariables("outline", COLOR_ROLES),
      background: mapToColorVariables(
        "background",
        [...COLOR_ROLES, "accent"],
        [...PALETTE_STEPS, "error", "warning", "success", "muted", "info"],
      ),
      indicator: mapToColorVariables("indicator", [], ["primary", "info", "error"]),
      // Colours that aren't in the theme: the background of subtle buttons, text links, and the
      // feedback button.
      soft: "rgba(119, 119, 119, 0.1)",
      link: "rgba(52, 107, 255, 1)",
      feedback: "rgba(122, 90, 248, 1)",
    },
    fontSize: mapToCssVariables("font-size", [...SIZE_NAMES, ...HEADING_SIZES]),
    lineHeight: mapToCssVariables("line-height", [...SIZE_NAMES, ...HEADING_SIZES]),
    spacing: {
      0: "0px",
      px: "1px",
      ...mapToCssVariables("spacing", [
        ...SPACING_STEPS,
        16,
        "2xs",
        "xs",
        "sm",
        "md",
        "lg",
        "xl",
        "2xl",
      ]),
    },
    // There is no "auto", because class names can't set it on devices. An image would keep its
    // original size.
    width: ({ theme }) => ({ ...theme("spacing"), full: "100%" }),
    height: ({ theme }) => ({ ...theme("spacing"), full: "100%" }),
  },
};
