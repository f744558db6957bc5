import type { LongPressTable } from "../InputMethod";

/** "a b c" has three characters. */
export const parseCharacters = (text: string): string[] => text.split(" ");

/** What a held key offers, as a text for each key. */
export const parseLongPressTable = (texts: Record<string, string>): LongPressTable =>
  Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, parseCharacters(text)]));
