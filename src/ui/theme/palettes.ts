import type { ColorScheme } from "./useTheme";

/** Names of the steps in each palette. */
export const PALETTE_STEPS = [0, 50, 100, 200, 300, 400, 500, 600, 700, 800, 900, 950] as const;

const splitColors = (colors: string) => colors.split(", ");

/** Red, green and blue values for each step in `PALETTE_STEPS`. */
const lightPalettes = {
  primary: splitColors(
    "179 179 179, 153 153 153, 128 128 128, 115 115 115, 102 102 102, 82 82 82, 51 51 51, 41 41 41, 31 31 31, 13 13 13, 10 10 10, 8 8 8",
  ),
  secondary: splitColors(
    "253 253 253, 251 251 251, 246 246 246, 242 242 242, 237 237 237, 230 230 231, 217 217 219, 198 199 199, 189 189 189, 177 177 177, 165 164 164, 157 157 157",
  ),
  tertiary: splitColors(
    "255 250 245, 255 242 229, 255 233 213, 254 209 170, 253 180 116, 251 157 75, 231 129 40, 215 117 31, 180 98 26, 130 73 23, 108 61 19, 84 49 18",
  ),
  error: splitColors(
    "254 233 233, 254 226 226, 254 202 202, 252 165 165, 248 113 113, 239 68 68, 230 53 53, 220 38 38, 185 28 28, 153 27 27, 127 29 29, 83 19 19",
  ),
  success: splitColors(
    "228 255 244, 202 255 232, 162 241 192, 132 211 162, 102 181 132, 72 151 102, 52 131 82, 42 121 72, 32 111 62, 22 101 52, 20 83 45, 27 50 36",
  ),
  warning: splitColors(
    "255 249 245, 255 244 236, 255 231 213, 254 205 170, 253 173 116, 251 149 75, 231 120 40, 215 108 31, 180 90 26, 130 68 23, 108 56 19, 84 45 18",
  ),
  info: splitColors(
    "236 248 254, 199 235 252, 162 221 250, 124 207 248, 87 194 246, 50 180 244, 13 166 242, 11 141 205, 9 115 168, 7 90 131, 5 64 93, 3 38 56",
  ),
  typography: splitColors(
    "254 254 255, 245 245 245, 229 229 229, 219 219 220, 212 212 212, 163 163 163, 140 140 140, 115 115 115, 82 82 82, 64 64 64, 38 38 39, 23 23 23",
  ),
  outline: splitColors(
    "253 254 254, 243 243 243, 230 230 230, 221 220 219, 211 211 211, 165 163 163, 140 141 141, 115 116 116, 83 82 82, 65 65 65, 39 38 36, 26 23 23",
  ),
  background: splitColors(
    "255 255 255, 246 246 246, 242 241 241, 220 219 219, 213 212 212, 162 163 163, 142 142 142, 116 116 116, 83 82 82, 65 64 64, 39 38 37, 18 18 18",
  ),
};

export type PaletteName = keyof typeof lightPalettes;

/**
 * Creates a dark palette by reversing the light one. `overrides` contains steps that were adjusted
 * by eye.
 */
function reversePalette(name: PaletteName, overrides: Record<number, string> = {}): string[] {
  const colors = [...lightPalettes[name]].reverse();
  return PALETTE_STEPS.map((step, index) => overrides[step] ?? (colors[index] as string));
}

const darkPalettes: Record<PaletteName, string[]> = {
  primary: splitColors(
    "166 166 166, 175 175 175, 186 186 186, 197 197 197, 212 212 212, 221 221 221, 230 230 230, 240 240 240, 250 250 250, 253 253 253, 254 249 249, 253 252 252",
  ),
  secondary: splitColors(
    "20 20 20, 23 23 23, 31 31 31, 39 39 39, 44 44 44, 56 57 57, 63 64 64, 86 86 86, 110 110 110, 135 135 135, 150 150 150, 164 164 164",
  ),
  tertiary: reversePalette("tertiary"),
  error: reversePalette("error", { 600: "249 97 96", 700: "229 91 90" }),
  success: reversePalette("success"),
  warning: reversePalette("warning", { 900: "255 244 237" }),
  info: reversePalette("info"),
  typography: reversePalette("typography"),
  outline: reversePalette("outline"),
  background: reversePalette("background", { 700: "229 228 228" }),
};

export const palettes: Record<ColorScheme, Record<PaletteName, string[]>> = {
  light: lightPalettes,
  dark: darkPalettes,
};

/** Background colours that indicate a state, such as an error. */
export const stateBackgrounds = {
  light: {
    error: "254 241 241",
    warning: "255 243 234",
    success: "237 252 242",
    muted: "247 248 247",
    info: "235 248 254",
  },
  dark: {
    error: "66 43 43",
    warning: "65 47 35",
    success: "28 43 33",
    muted: "51 51 51",
    info: "26 40 46",
  },
};

export const indicatorColors = {
  light: { primary: "55 55 55", info: "83 153 236", error: "185 28 28" },
  dark: { primary: "247 247 247", info: "161 199 245", error: "232 70 69" },
};

/**
 * Returns a colour of the light palette. Use it for SVG gradients, because they don't support class
 * names.
 */
export function getPaletteColor(name: PaletteName, step: (typeof PALETTE_STEPS)[number]): string {
  const channels = palettes.light[name][PALETTE_STEPS.indexOf(step)] ?? "";
  return `rgb(${channels.replaceAll(" ", ", ")})`;
}
