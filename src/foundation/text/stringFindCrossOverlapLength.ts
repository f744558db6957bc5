interface Options {
  /**
   * Whether to compare the end of `a` with the start of `b`, or the start of `a` with the end of
   * `b`.
   */
  direction?: "end-start" | "start-end";
}

/**
 * Returns the length of the longest overlap between the end of one string and the start of the
 * other, in UTF-16 code units.
 */
export function stringFindCrossOverlapLength(
  a: string,
  b: string,
  { direction = "end-start" }: Options = {},
): number {
  const [ending, beginning] = direction === "end-start" ? [a, b] : [b, a];
  for (let length = Math.min(a.length, b.length); length > 0; length--) {
    if (beginning.startsWith(ending.slice(ending.length - length))) return length;
  }
  return 0;
}
