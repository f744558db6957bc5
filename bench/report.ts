/** How often a road is taken; once is enough to see that it is still there. */
export const rounds = (count: number) => (process.argv.includes("--short") ? 1 : count);

export interface Summary {
  median: number;
  p95: number;
}

/** Fails without a measured time: nobody would notice a road that is no longer there. */
export function summary(times: number[]): Summary {
  if (times.length === 0 || !times.every(Number.isFinite)) {
    throw new Error(`Nothing was measured: ${times.slice(0, 5)}`);
  }
  const sorted = [...times].sort((one, other) => one - other);
  const at = (share: number) => sorted[Math.floor((sorted.length - 1) * share)] ?? Number.NaN;
  return { median: at(0.5), p95: at(0.95) };
}

/** Prints the floor in milliseconds and every other road as a multiple of it. */
export function compare(floor: [name: string, times: number[]], ...roads: [string, number[]][]) {
  const least = summary(floor[1]);
  const line = (name: string, median: string, p95: string) =>
    console.log(`  ${name.padEnd(44)} median ${median.padStart(9)}   95th ${p95.padStart(9)}`);
  line(floor[0], `${least.median.toFixed(2)} ms`, `${least.p95.toFixed(2)} ms`);
  for (const [name, times] of roads) {
    const { median, p95 } = summary(times);
    line(name, `${(median / least.median).toFixed(2)} ×`, `${(p95 / least.p95).toFixed(2)} ×`);
  }
}

/** For a goal that a person feels: a figure beside what it may be at most. */
export function goal(name: string, figure: string, most: string): void {
  console.log(`  ${name.padEnd(44)} ${figure.padStart(16)}   at most ${most}`);
}
