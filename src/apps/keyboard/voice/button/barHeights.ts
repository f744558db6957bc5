interface Bars {
  count: number;
  min: number;
  max: number;
}

/** Speech is seldom as loud as the loudest sound. */
const GAIN = 1.1;

/** The middle levels when there are too many for the bars, the middle bars when there are too few. */
export function barHeights(levels: readonly number[], { count, min, max }: Bars): number[] {
  const surplus = levels.length - count;
  const first = surplus < 0 ? -Math.floor(-surplus / 2) : Math.floor(surplus / 2);
  return Array.from({ length: count }, (_, bar) => {
    const level = levels[first + bar] ?? 0;
    return Math.min(max, Math.max(min, min + level * (max - min) * GAIN));
  });
}
