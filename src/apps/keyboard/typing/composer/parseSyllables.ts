/** Of the engine's list, the longest first, then by the alphabet. */
export function parseSyllables(composerSplits: string): string[] {
  return [...new Set(composerSplits.split("|"))]
    .filter(Boolean)
    .sort((a, b) => [...b].length - [...a].length || a.localeCompare(b, "en"));
}
