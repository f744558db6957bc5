/** Of the engine's list, the longest first, then by the alphabet. */
export function syllableChips(composerSplits: string): string[] {
  return [...new Set(composerSplits.split("|"))]
    .filter(Boolean)
    .sort((one, other) => [...other].length - [...one].length || one.localeCompare(other, "en"));
}
