/** Lengths in points. `24` and `"24px"` are equivalent. */
export type Sizes = Readonly<Record<string, string | number>>;

export const fontSizes: Sizes = {
  "2xs": "10px",
  xs: "12px",
  sm: "14px",
  md: "17px",
  base: "17px",
  lg: "18px",
  xl: "20px",
  "2xl": "24px",
  "3xl": "30px",
  "4xl": "36px",
  "5xl": "40px",
  "6xl": "48px",
  h6: 20,
  h5: 24,
  h4: 30,
  h3: 36,
  h2: 40,
  h1: 48,
};

export const lineHeights: Sizes = {
  "2xs": "12px",
  xs: "14px",
  sm: "16px",
  md: "20px",
  base: "20px",
  lg: "22px",
  xl: "24px",
  "2xl": "28px",
  "3xl": "34px",
  "4xl": "40px",
  "5xl": "44px",
  "6xl": "56px",
  h6: 24,
  h5: 28,
  h4: 34,
  h3: 40,
  h2: 44,
  h1: 56,
};

const halfSteps = Array.from({ length: 20 }, (_, index) => (index + 1) / 2);
const spacingSteps = [...halfSteps, 11, 12, 13, 14, 15, 16];

/** Spacings in numbered steps of 4 points, followed by spacings with names. */
export const spacings: Sizes = {
  ...Object.fromEntries(spacingSteps.map((step) => [step, `${step * 4}px`])),
  "2xs": 4,
  xs: 8,
  sm: 12,
  md: 16,
  lg: 24,
  xl: 32,
  "2xl": 48,
};
