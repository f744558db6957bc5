import { darkColors, lightColors, type ThemeColors } from "../../ui/theme/colors";
import { useTheme } from "../../ui/theme/useTheme";

/** A pair of colours for the light and the dark scheme, or a single colour for both. */
type ColorDefinition = string | [light: string, dark: string];

const getThemeColorPair = (selectColor: (colors: ThemeColors) => string): [string, string] => [
  selectColor(lightColors),
  selectColor(darkColors),
];
const { typography: lightTypography } = lightColors;
const { typography: darkTypography } = darkColors;

const COLOR_DEFINITIONS = {
  /** Background of the whole keyboard. */
  background: ["rgba(241, 241, 241, 1)", "rgba(50, 50, 50, 1)"],
  shadow: "rgba(17, 17, 17, 0.2)",

  text: getThemeColorPair(({ typography }) => typography.main),
  secondaryText: getThemeColorPair(({ typography }) => typography.secondary),
  tertiaryText: getThemeColorPair(({ typography }) => typography.tertiary),
  disabledText: getThemeColorPair(({ typography }) => typography.disable),
  border: getThemeColorPair(({ border }) => border.secondary),
  /** Vertical line between candidates. */
  divider: getThemeColorPair(({ border }) => border.main),
  selection: ["rgba(52, 107, 255, 0.1)", "rgba(52, 107, 255, 0.2)"],

  /**
   * Colour of the most prominent elements, such as the voice button. Colours whose names end in
   * `OnPrimary` are for text and icons on this background.
   */
  primary: getThemeColorPair(({ primary }) => primary.main),
  textOnPrimary: [darkTypography.main, lightTypography.main],
  mutedTextOnPrimary: ["rgba(242, 241, 240, 0.5)", lightTypography.secondary],
  progress: ["rgba(242, 241, 240, 0.25)", "rgba(119, 119, 119, 0.2)"],
  shimmer: "rgba(242, 241, 240, 0.2)",
  voiceLevel: ["rgba(17, 17, 17, 0.05)", "rgba(242, 241, 240, 0.05)"],

  /** Background of keys, and of controls that look like keys. */
  key: ["rgba(255, 255, 255, 1)", "rgba(119, 119, 119, 0.4)"],
  /**
   * Background of the bubble above a pressed key. It is opaque, because it covers neighbouring
   * keys.
   */
  raisedKey: ["rgba(255, 255, 255, 1)", "rgba(80, 79, 79, 1)"],
  button: ["rgba(119, 119, 119, 0.1)", "rgba(119, 119, 119, 0.2)"],
  disabledButton: ["rgba(119, 119, 119, 0.05)", "rgba(119, 119, 119, 0.1)"],
  pressedButton: "rgba(119, 119, 119, 0.3)",
  highlight: ["rgba(255, 255, 255, 1)", "rgba(119, 119, 119, 0.5)"],
  pressedHighlight: ["rgba(119, 119, 119, 0.3)", "rgba(119, 119, 119, 0.1)"],
  arcLabel: [lightColors.primary.main, darkTypography.secondary],
  cancelRing: ["rgba(255, 255, 255, 0.6)", "rgba(255, 255, 255, 0.05)"],

  pageSwitcher: getThemeColorPair(({ background }) => background.main),
  selectedPage: ["rgba(119, 119, 119, 0.1)", "rgba(119, 119, 119, 0.4)"],

  /** Background of the candidate that the space bar selects. */
  firstCandidate: ["rgba(119, 119, 119, 0.15)", "rgba(119, 119, 119, 0.2)"],
  composerBackground: "rgba(119, 119, 119, 0.1)",
  pressedComposerItem: "rgba(119, 119, 119, 0.15)",

  bubble: ["rgba(255, 255, 255, 1)", "rgba(61, 61, 63, 1)"],
  bubbleBorder: ["rgba(17, 17, 17, 0.26)", "rgba(242, 241, 240, 0.26)"],
  /** Border of the pressed key in the centre of the cross-shaped flick popup. */
  flickCenterBorder: [lightColors.border.secondary, darkColors.border.main],
  selectedBubbleItem: ["rgba(119, 119, 119, 0.15)", "rgba(39, 37, 37, 1)"],
  bubbleShadow: "rgba(17, 17, 17, 0.03)",

  /** Background of tips and notices. It is dark in both colour schemes. */
  tip: lightColors.primary.main,
  tipButton: "rgba(74, 70, 70, 1)",
  tipInfo: "rgba(37, 99, 235, 1)",
  notice: [lightColors.primary.main, "rgba(60, 59, 59, 1)"],
  noticeBorder: ["rgba(119, 119, 119, 0.3)", "rgba(119, 119, 119, 0.25)"],
  noticeButton: "rgba(119, 119, 119, 0.4)",
  textOnDark: darkTypography.main,
  mutedTextOnDark: darkTypography.tertiary,
  textOnLight: lightTypography.main,
  info: "rgba(79, 123, 255, 1)",
  success: darkColors.success.main,
  warning: darkColors.warning.main,
  error: darkColors.error.main,
  accent: darkColors.accent.main,

  guideCard: ["rgba(255, 255, 255, 1)", "rgba(39, 37, 37, 1)"],
  guideButtonText: ["rgba(255, 255, 255, 1)", lightTypography.main],
  guidePreview: ["rgba(31, 93, 242, 0.12)", "rgba(79, 123, 255, 0.22)"],
  guideSelection: ["rgba(119, 119, 119, 0.25)", darkTypography.disable],
  guideFinger: "rgba(31, 93, 242, 0.75)",
  guideFingerRing: "rgba(255, 255, 255, 0.9)",
} satisfies Record<string, ColorDefinition>;

export type KeyboardColors = { [Name in keyof typeof COLOR_DEFINITIONS]: string };

const resolveColors = (schemeIndex: 0 | 1) =>
  Object.fromEntries(
    Object.entries<ColorDefinition>(COLOR_DEFINITIONS).map(([role, definition]) => [
      role,
      typeof definition === "string" ? definition : definition[schemeIndex],
    ]),
  ) as KeyboardColors;

const COLORS_BY_SCHEME = { light: resolveColors(0), dark: resolveColors(1) };

/**
 * Returns the keyboard's colours for the current colour scheme. Keyboard components use these
 * values directly instead of `className`, because keys must render without delay.
 */
export const useKeyboardColors = (): KeyboardColors => COLORS_BY_SCHEME[useTheme().colorScheme];
