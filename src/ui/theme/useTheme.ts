import { createContext, useContext } from "react";
import { Appearance } from "react-native";

export type ColorScheme = "light" | "dark";
export type ThemeMode = ColorScheme | "system";

export interface ThemeContextValue {
  colorScheme: ColorScheme;
  isDarkMode: boolean;
  isLightMode: boolean;
}

/**
 * Returns the colour scheme to use. The default is light, because some devices report no scheme or
 * "unspecified".
 */
export function getColorSchemeName(
  deviceScheme: string | null | undefined,
  mode: ThemeMode,
): ColorScheme {
  if (mode !== "system") return mode;
  return deviceScheme === "dark" ? "dark" : "light";
}

export function createThemeValue(colorScheme: ColorScheme): ThemeContextValue {
  return {
    colorScheme,
    isDarkMode: colorScheme === "dark",
    isLightMode: colorScheme === "light",
  };
}

export const ThemeContext = createContext(
  createThemeValue(getColorSchemeName(Appearance.getColorScheme(), "system")),
);

export const useTheme = () => useContext(ThemeContext);
