/**
 * Splits the engine's list of syllables, which are separated by "|". Removes duplicates and sorts
 * the longest syllables first, those of equal length alphabetically.
 */
export function parseSyllables(composerSplits: string): string[] {
  return [...new Set(composerSplits.split("|"))]
    .filter(Boolean)
    .sort((a, b) => [...b].length - [...a].length || a.localeCompare(b, "en"));
}
