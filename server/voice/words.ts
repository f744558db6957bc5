export const capitalise = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** Returns a case-insensitive pattern that matches these words only as whole words. */
export function createWordPattern(words: string): RegExp {
  const escaped = words.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
  return new RegExp(`(?<![\\w'])${escaped}(?![\\w'])`, "gi");
}
