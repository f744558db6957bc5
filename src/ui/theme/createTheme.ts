import { vars } from "nativewind";
import "./classes.css";
import { darkColors, lightColors, type ThemeColors } from "./colors";
import { fontSizes, lineHeights, type Sizes, spacings } from "./sizes";
import { colorVariables, sizeVariables, type ThemeVariables } from "./themeVariables";
import type { ColorScheme } from "./useTheme";

/** Styles that define the theme's variables for everything inside a view. */
export type ThemeVariableSets = Record<ColorScheme, ReturnType<typeof vars>>;

interface ThemeTables {
  lightColors: ThemeColors;
  darkColors: ThemeColors;
  fontSizes: Sizes;
  lineHeights: Sizes;
  spacings: Sizes;
}

export function createTheme(tables: Partial<ThemeTables> = {}): ThemeVariableSets {
  const all = { lightColors, darkColors, fontSizes, lineHeights, spacings, ...tables };
  const sizes = sizeVariables(all);
  const colors = { light: all.lightColors, dark: all.darkColors };
  return {
    light: style({ ...sizes, ...colorVariables("light", colors) }),
    dark: style({ ...sizes, ...colorVariables("dark", colors) }),
  };
}

export const themeConfig = createTheme();

/** A browser knows no length without a unit. */
function style(variables: ThemeVariables) {
  return vars(
    Object.fromEntries(
      Object.entries(variables).map(([name, value]) => [
        name,
        typeof value === "number" ? `${value}px` : value,
      ]),
    ),
  );
}
