export const capitalise = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** These words, wherever a text has them as whole ones, with capitals or without. */
export function createWordPattern(words: string): RegExp {
  const escaped = words.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
  return new RegExp(`(?<![\\w'])${escaped}(?![\\w'])`, "gi");
}
