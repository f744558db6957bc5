/** Compares dotted versions part by part; what is missing or no number counts as 0. */
export function stringIsVersionLessThan(a: string, b: string): boolean {
  const [left, right] = [numbers(a), numbers(b)];
  for (let index = 0; index < Math.max(left.length, right.length); index++) {
    const difference = (left[index] ?? 0) - (right[index] ?? 0);
    if (difference !== 0) return difference < 0;
  }
  return false;
}

const numbers = (version: string) => version.split(".").map((part) => Number(part) || 0);
