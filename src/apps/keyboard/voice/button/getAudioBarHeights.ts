interface AudioBarOptions {
  count: number;
  min: number;
  max: number;
}

/** The levels are multiplied by this factor, because speech rarely reaches the maximum. */
const LEVEL_GAIN = 1.1;

/**
 * Returns the height of each bar. If there are more levels than bars, only the levels in the middle
 * are used. If there are fewer, only the bars in the middle move.
 */
export function getAudioBarHeights(
  levels: readonly number[],
  { count, min, max }: AudioBarOptions,
): number[] {
  const surplus = levels.length - count;
  const firstLevelIndex = surplus < 0 ? -Math.floor(-surplus / 2) : Math.floor(surplus / 2);
  return Array.from({ length: count }, (_, index) => {
    const level = levels[firstLevelIndex + index] ?? 0;
    return Math.min(max, Math.max(min, min + level * (max - min) * LEVEL_GAIN));
  });
}
