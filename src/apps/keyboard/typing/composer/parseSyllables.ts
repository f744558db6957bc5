/**
 * Parses the engine's "|"-separated list of syllables. Removes duplicates, and sorts the syllables
 * by length (longest first), then alphabetically.
 */
export function parseSyllables(composerSplits: string): string[] {
  return [...new Set(composerSplits.split("|"))]
    .filter(Boolean)
    .sort((a, b) => [...b].length - [...a].length || a.localeCompare(b, "en"));
}
