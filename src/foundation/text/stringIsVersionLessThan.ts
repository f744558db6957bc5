/**
 * Whether version `a` is lower than version `b`. Versions such as "1.10.0" are compared number by
 * number. Missing parts and parts that aren't numbers count as 0.
 */
export function stringIsVersionLessThan(a: string, b: string): boolean {
  const [aNumbers, bNumbers] = [parseVersionNumbers(a), parseVersionNumbers(b)];
  for (let index = 0; index < Math.max(aNumbers.length, bNumbers.length); index++) {
    const difference = (aNumbers[index] ?? 0) - (bNumbers[index] ?? 0);
    if (difference !== 0) return difference < 0;
  }
  return false;
}

const parseVersionNumbers = (version: string) =>
  version.split(".").map((part) => Number(part) || 0);
