/**
 * Returns how many times to run a scenario: `count` times, or only once with `--short`, which just
 * checks that the benchmark still works.
 */
export const getRepetitionCount = (normalCount: number) =>
  process.argv.includes("--short") ? 1 : normalCount;

export interface TimeSummary {
  median: number;
  p95: number;
}

/**
 * Returns the median and the 95th percentile. Throws if there are no valid measurements, so that a
 * broken scenario doesn't go unnoticed.
 */
export function summarizeTimes(times: number[]): TimeSummary {
  if (times.length === 0 || !times.every(Number.isFinite)) {
    throw new Error(`There are no valid measurements: ${times.slice(0, 5)}`);
  }
  const sorted = [...times].sort((a, b) => a - b);
  const getPercentile = (percentile: number) =>
    sorted[Math.floor((sorted.length - 1) * percentile)] ?? Number.NaN;
  return { median: getPercentile(0.5), p95: getPercentile(0.95) };
}

/** Prints the baseline in milliseconds and every other scenario as a multiple of it. */
export function printComparison(
  baseline: [name: string, times: number[]],
  ...scenarios: [string, number[]][]
) {
  const baselineSummary = summarizeTimes(baseline[1]);
  const printRow = (name: string, median: string, p95: string) =>
    console.log(`  ${name.padEnd(44)} median ${median.padStart(9)}   p95 ${p95.padStart(9)}`);
  printRow(
    baseline[0],
    `${baselineSummary.median.toFixed(2)} ms`,
    `${baselineSummary.p95.toFixed(2)} ms`,
  );
  for (const [name, times] of scenarios) {
    const { median, p95 } = summarizeTimes(times);
    printRow(
      name,
      `${(median / baselineSummary.median).toFixed(2)} ×`,
      `${(p95 / baselineSummary.p95).toFixed(2)} ×`,
    );
  }
}

/** Prints a measured value next to its limit. */
export function printResult(name: string, value: string, limit: string): void {
  console.log(`  ${name.padEnd(44)} ${value.padStart(16)}   limit: ${limit}`);
}
