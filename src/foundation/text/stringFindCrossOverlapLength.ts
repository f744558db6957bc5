interface Options {
  /**
   * Whether to compare the end of `a` with the start of `b`, or the start of `a` with the end of
   * `b`.
   */
  direction?: "end-start" | "start-end";
}

/**
 * Returns how many UTF-16 code units at the end of one text are also the start of the other text.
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
