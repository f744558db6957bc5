const STEPS = [0, 50, 100, 200, 300, 400, 500, 600, 700, 800, 900, 950];
const STATES = ["main", "light", "dark"];
const ROLES = [...STATES, "disable", "primary", "secondary", "tertiary"];
const SIZES = ["2xs", "xs", "sm", "md", "base", "lg", "xl", "2xl", "3xl", "4xl", "5xl", "6xl"];
const HEADINGS = ["h6", "h5", "h4", "h3", "h2", "h1"];
const NUMBERED = [...Array.from({ length: 20 }, (_, index) => (index + 1) / 2), 11, 12, 13, 14, 15];

/** Makes the class names use the variables that `ThemeProvider` defines. */
const variables = (prefix, names) =>
  Object.fromEntries(
    names.map((name) => [name, `var(--${prefix}-${String(name).replace(".", "-")})`]),
  );

/**
 * The steps of a palette are RGB channels, so that a class name can add an opacity. All other names
 * are complete colours.
 */
const colors = (group, names, channels = STEPS) => ({
  ...variables(`color-${group}`, names),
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
      primary: colors("primary", [...STATES, "disable"]),
      secondary: colors("secondary", STATES),
      tertiary: colors("tertiary", STATES),
      error: colors("error", STATES),
      success: colors("success", STATES),
      warning: colors("warning", STATES),
      info: colors("info", STATES),
      accent: { ...colors("accent", STATES, []), soft: "rgba(31, 93, 242, 0.1)" },
      typography: colors("typography", ROLES),
      outline: colors("outline", ROLES),
      background: colors(
        "background",
        [...ROLES, "accent"],
        [...STEPS, "error", "warning", "success", "muted", "info"],
      ),
      indicator: colors("indicator", [], ["primary", "info", "error"]),
      // Colours that aren't in the theme: the background of subtle buttons, text links, and the
      // feedback button.
      soft: "rgba(119, 119, 119, 0.1)",
      link: "rgba(52, 107, 255, 1)",
      feedback: "rgba(122, 90, 248, 1)",
    },
    fontSize: variables("font-size", [...SIZES, ...HEADINGS]),
    lineHeight: variables("line-height", [...SIZES, ...HEADINGS]),
    spacing: {
      0: "0px",
      px: "1px",
      ...variables("spacing", [...NUMBERED, 16, "2xs", "xs", "sm", "md", "lg", "xl", "2xl"]),
    },
    // There is no "auto", because class names can't set it on devices. An image would keep its
    // original size.
    width: ({ theme }) => ({ ...theme("spacing"), full: "100%" }),
    height: ({ theme }) => ({ ...theme("spacing"), full: "100%" }),
  },
};
