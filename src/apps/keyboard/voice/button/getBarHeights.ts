interface BarOptions {
  count: number;
  min: number;
  max: number;
}

/** Speech is seldom as loud as the loudest sound. */
const LEVEL_GAIN = 1.1;

/** The middle levels when there are too many for the bars, the middle bars when there are too few. */
export function getBarHeights(
  levels: readonly number[],
  { count, min, max }: BarOptions,
): number[] {
  const surplus = levels.length - count;
  const firstLevelIndex = surplus < 0 ? -Math.floor(-surplus / 2) : Math.floor(surplus / 2);
  return Array.from({ length: count }, (_, index) => {
    const level = levels[firstLevelIndex + index] ?? 0;
    return Math.min(max, Math.max(min, min + level * (max - min) * LEVEL_GAIN));
  });
}
