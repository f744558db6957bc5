import type { RoleColors, StateColors, ThemeColors } from "./colors";
import {
  indicatorColors,
  PALETTE_STEPS,
  type PaletteName,
  palettes,
  stateBackgrounds,
} from "./palettes";
import type { Sizes } from "./sizes";
import type { ColorScheme } from "./useTheme";

export type ThemeVariables = Record<`--${string}`, string | number>;

/** Creates the size variables, which are the same in both colour schemes. */
export function createSizeVariables(tables: {
  fontSizes: Sizes;
  lineHeights: Sizes;
  spacings: Sizes;
}): ThemeVariables {
  return {
    ...prefixVariableNames("font-size", tables.fontSizes),
    ...prefixVariableNames("line-height", tables.lineHeights),
    ...prefixVariableNames("spacing", tables.spacings),
  };
}

/**
 * Creates the colour variables that class names refer to. Variables that end in "main" depend on
 * the colour scheme. Those that end in "light" or "dark" always have the colour of that scheme.
 */
export function createColorVariables(
  scheme: ColorScheme,
  colors: Record<ColorScheme, ThemeColors>,
): ThemeVariables {
  const current = colors[scheme];
  const getSchemeColors = (group: keyof ThemeColors) => ({
    main: current[group].main,
    light: colors.light[group].main,
    dark: colors.dark[group].main,
  });
  const pickDisabledColor = ({ disable }: StateColors) => ({ disable });
  const pickRoleColors = ({ disable, primary, secondary, tertiary }: RoleColors) => ({
    disable,
    primary,
    secondary,
    tertiary,
  });
  const getPalette = (name: PaletteName) =>
    Object.fromEntries(PALETTE_STEPS.map((step, index) => [step, palettes[scheme][name][index]]));

  const groups: Record<string, Record<string, string | undefined>> = {
    primary: {
      ...getPalette("primary"),
      ...getSchemeColors("primary"),
      ...pickDisabledColor(current.primary),
    },
    secondary: { ...getPalette("secondary"), ...getSchemeColors("secondary") },
    tertiary: { ...getPalette("tertiary"), ...getSchemeColors("tertiary") },
    error: { ...getPalette("error"), ...getSchemeColors("error") },
    success: { ...getPalette("success"), ...getSchemeColors("success") },
    warning: { ...getPalette("warning"), ...getSchemeColors("warning") },
    info: { ...getPalette("info"), ...getSchemeColors("info") },
    accent: getSchemeColors("accent"),
    typography: {
      ...getPalette("typography"),
      ...getSchemeColors("typography"),
      ...pickRoleColors(current.typography),
    },
    // Class names use "outline" for border colours.
    outline: {
      ...getPalette("outline"),
      ...getSchemeColors("border"),
      ...pickRoleColors(current.border),
    },
    background: {
      ...getPalette("background"),
      ...getSchemeColors("background"),
      ...pickRoleColors(current.background),
      ...stateBackgrounds[scheme],
      accent: current.accent.main,
    },
    indicator: indicatorColors[scheme],
  };
  const variables: ThemeVariables = {};
  for (const [group, members] of Object.entries(groups)) {
    Object.assign(variables, prefixVariableNames(`color-${group}`, members));
  }
  return variables;
}

function prefixVariableNames(prefix: string, members: Record<string, string | number | undefined>) {
  return Object.fromEntries(
    Object.entries(members).map(([key, value]) => [`--${prefix}-${key.replace(".", "-")}`, value]),
  ) as ThemeVariables;
}
