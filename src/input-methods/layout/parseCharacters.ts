import type { LongPressTable } from "../InputMethod";

/** Splits a text at its spaces: "a b c" has three characters. */
export const parseCharacters = (text: string): string[] => text.split(" ");

/** Parses the long-press variants of each key, which are separated by spaces. */
export const parseLongPressTable = (texts: Record<string, string>): LongPressTable =>
  Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, parseCharacters(text)]));
