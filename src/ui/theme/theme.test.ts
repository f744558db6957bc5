import { resolve } from "node:path";
import loadConfig from "tailwindcss/loadConfig";
import resolveConfig from "tailwindcss/resolveConfig";
import { expect, it } from "vitest";
import { darkColors, lightColors } from "./colors";
import { fontSizes, lineHeights, spacings } from "./sizes";
import { createColorVariables, createSizeVariables } from "./themeVariables";

const themeColors = { light: lightColors, dark: darkColors };
const sizes = createSizeVariables({ fontSizes, lineHeights, spacings });
const light = { ...sizes, ...createColorVariables("light", themeColors) };
const dark = { ...sizes, ...createColorVariables("dark", themeColors) };

it.each([
  ["--color-primary-main", "rgba(29, 26, 26, 1)", "rgba(242, 241, 240, 1)"],
  ["--color-primary-light", "rgba(29, 26, 26, 1)", "rgba(29, 26, 26, 1)"],
  ["--color-primary-dark", "rgba(242, 241, 240, 1)", "rgba(242, 241, 240, 1)"],
  // These colours come from the group `border` in `ThemeColors`.
  ["--color-outline-main", "rgba(119, 119, 119, 0.15)", "rgba(119, 119, 119, 0.25)"],
  ["--color-background-disable", "rgba(242, 241, 240, 0.35)", ""],
  ["--color-background-accent", "rgba(31, 93, 242, 1)", "rgba(31, 93, 242, 1)"],
  ["--color-typography-0", "254 254 255", "23 23 23"],
  // The dark value is an override in `palettes.ts`. Without it, the dark palette would use step 300
  // of the light palette here.
  ["--color-error-600", "220 38 38", "249 97 96"],
  ["--spacing-0-5", "2px", "2px"],
  ["--spacing-lg", 24, 24],
  ["--font-size-h1", 48, 48],
])("sets %s to %j in light mode and to %j in dark mode", (name, inLight, inDark) => {
  expect([light, dark].map((variables) => variables[name as keyof typeof variables])).toEqual([
    inLight,
    inDark,
  ]);
});

it("light and dark mode define exactly the CSS variables that the Tailwind config uses", () => {
  const { theme } = resolveConfig(loadConfig(resolve("tailwind.config.cjs")));
  const { colors, fontSize, lineHeight, spacing } = theme;
  const usedVariables = JSON.stringify([colors, fontSize, lineHeight, spacing]).match(/--[\w-]+/g);
  expect(usedVariables?.toSorted()).toEqual(Object.keys(light).toSorted());
  expect(Object.keys(dark)).toEqual(Object.keys(light));
});
