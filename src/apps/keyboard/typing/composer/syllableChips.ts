export interface SyllableChip {
  syllable: string;
  /** Its place among the engine's. */
  index: number;
}

/** The longest first, then by the alphabet. */
export function syllableChips(composerSplits: string): SyllableChip[] {
  return composerSplits
    .split("|")
    .map((syllable, index) => ({ syllable, index }))
    .filter(({ syllable }) => syllable !== "")
    .sort(
      (one, other) =>
        [...other.syllable].length - [...one.syllable].length ||
        one.syllable.localeCompare(other.syllable, "en"),
    );
}
