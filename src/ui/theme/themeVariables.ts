import type { RoleColors, StateColors, ThemeColors } from "./colors";
import {
  indicators,
  PALETTE_STEPS,
  type PaletteName,
  palettes,
  stateBackgrounds,
} from "./palettes";
import type { Sizes } from "./sizes";
import type { ColorScheme } from "./useTheme";

export type ThemeVariables = Record<`--${string}`, string | number>;

/** The sizes are the same in both schemes. */
export function sizeVariables(tables: {
  fontSizes: Sizes;
  lineHeights: Sizes;
  spacings: Sizes;
}): ThemeVariables {
  return {
    ...named("font-size", tables.fontSizes),
    ...named("line-height", tables.lineHeights),
    ...named("spacing", tables.spacings),
  };
}

/**
 * What a class name may call a colour. "main" follows the scheme; "light" and
 * "dark" are the colour that it has in that scheme, whichever is in force.
 */
export function colorVariables(
  scheme: ColorScheme,
  colors: Record<ColorScheme, ThemeColors>,
): ThemeVariables {
  const current = colors[scheme];
  const states = (group: keyof ThemeColors) => ({
    main: current[group].main,
    light: colors.light[group].main,
    dark: colors.dark[group].main,
  });
  const disable = ({ disable }: StateColors) => ({ disable });
  const roles = ({ disable, primary, secondary, tertiary }: RoleColors) => ({
    disable,
    primary,
    secondary,
    tertiary,
  });
  const palette = (name: PaletteName) =>
    Object.fromEntries(PALETTE_STEPS.map((step, index) => [step, palettes[scheme][name][index]]));

  const groups: Record<string, Record<string, string | undefined>> = {
    primary: { ...palette("primary"), ...states("primary"), ...disable(current.primary) },
    secondary: { ...palette("secondary"), ...states("secondary") },
    tertiary: { ...palette("tertiary"), ...states("tertiary") },
    error: { ...palette("error"), ...states("error") },
    success: { ...palette("success"), ...states("success") },
    warning: { ...palette("warning"), ...states("warning") },
    info: { ...palette("info"), ...states("info") },
    accent: states("accent"),
    typography: { ...palette("typography"), ...states("typography"), ...roles(current.typography) },
    // Class names call every line an outline.
    outline: { ...palette("outline"), ...states("border"), ...roles(current.border) },
    background: {
      ...palette("background"),
      ...states("background"),
      ...roles(current.background),
      ...stateBackgrounds[scheme],
      accent: current.accent.main,
    },
    indicator: indicators[scheme],
  };
  const variables: ThemeVariables = {};
  for (const [group, members] of Object.entries(groups)) {
    Object.assign(variables, named(`color-${group}`, members));
  }
  return variables;
}

function named(prefix: string, members: Record<string, string | number | undefined>) {
  return Object.fromEntries(
    Object.entries(members).map(([key, value]) => [`--${prefix}-${key.replace(".", "-")}`, value]),
  ) as ThemeVariables;
}
