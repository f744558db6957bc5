export const capitalise = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** Returns a pattern that finds these words as whole words, in upper and lower case. */
export function createWordPattern(words: string): RegExp {
  const escaped = words.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
  return new RegExp(`(?<![\\w'])${escaped}(?![\\w'])`, "gi");
}
