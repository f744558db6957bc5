import type { Outline } from "./Drawing";
import { createCirclePath } from "./shapePaths";

const [LONG_BAR, SHORT_BARS] = [
  "M10 3.3v13.4",
  "M2.7 3.3v2.1M6.35 3.3v4.6M13.65 3.3v4.6M17.3 3.3v2.1",
];

/**
 * Logo symbol in a view box of 20 × 20 units. Its vertical bars look like a sound wave and form the
 * letter T.
 */
export const logoBars: Outline[] = [LONG_BAR, SHORT_BARS].map((line) => ({ line, width: 2.2 }));
export const LOGO_SYMBOL: Outline = { line: LONG_BAR + SHORT_BARS, width: 2.2 };

/** Letters of the app's name. They are to the right of the logo symbol. */
export const logoLetters: Outline[] = [
  "M27.35 5.45h7.3M31 5.45v8.6",
  `${createCirclePath(39.9, 10.9, 3.15)}M43.05 7.75v6.3`,
  "M46.7 4.85v9.2",
  "M49.6 7.75l3.05 6.3 3.05-6.3",
  createCirclePath(61.65, 10.9, 3.15),
  "M68.4 7.75v6.3M68.4 11.1a3.35 3.35 0 0 1 3.35-3.35h.1",
  `${createCirclePath(77.05, 10.9, 3.15)}M80.2 7.75v6.3`,
  "M83.85 7.75v6.3M83.85 10.75a3 3 0 0 1 6 0v3.3",
].map((line) => ({ line, width: 1.9 }));
