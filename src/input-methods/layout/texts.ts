import type { LongPressTable } from "../InputMethod";

/** "a b c" has three characters. */
export const characters = (text: string): string[] => text.split(" ");

/** What a held key offers, as a text for each key. */
export const variants = (texts: Record<string, string>): LongPressTable =>
  Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, characters(text)]));
