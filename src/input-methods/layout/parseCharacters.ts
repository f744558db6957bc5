import type { LongPressTable } from "../InputMethod";

/** Splits a string at its spaces: "a b c" becomes ["a", "b", "c"]. */
export const parseCharacters = (text: string): string[] => text.split(" ");

/** Splits the long-press characters of each key, which are separated by spaces. */
export const parseLongPressTable = (texts: Record<string, string>): LongPressTable =>
  Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, parseCharacters(text)]));
