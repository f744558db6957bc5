import { vars } from "nativewind";
import "./classes.css";
import { darkColors, lightColors, type ThemeColors } from "./colors";
import { fontSizes, lineHeights, type Sizes, spacings } from "./sizes";
import { createColorVariables, createSizeVariables, type ThemeVariables } from "./themeVariables";
import type { ColorScheme } from "./useTheme";

/**
 * Theme variables of each colour scheme, as a style for a view. They also apply to the view's
 * descendants.
 */
export type ThemeVariableSets = Record<ColorScheme, ReturnType<typeof vars>>;

interface ThemeTables {
  lightColors: ThemeColors;
  darkColors: ThemeColors;
  fontSizes: Sizes;
  lineHeights: Sizes;
  spacings: Sizes;
}

export function createTheme(tables: Partial<ThemeTables> = {}): ThemeVariableSets {
  const mergedTables = { lightColors, darkColors, fontSizes, lineHeights, spacings, ...tables };
  const sizes = createSizeVariables(mergedTables);
  const colors = { light: mergedTables.lightColors, dark: mergedTables.darkColors };
  return {
    light: createVariableStyle({ ...sizes, ...createColorVariables("light", colors) }),
    dark: createVariableStyle({ ...sizes, ...createColorVariables("dark", colors) }),
  };
}

export const themeConfig = createTheme();

/** Adds "px" to numbers, because browsers ignore a length without a unit. */
function createVariableStyle(variables: ThemeVariables) {
  return vars(
    Object.fromEntries(
      Object.entries(variables).map(([name, value]) => [
        name,
        typeof value === "number" ? `${value}px` : value,
      ]),
    ),
  );
}
