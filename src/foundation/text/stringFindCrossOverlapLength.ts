interface Options {
  /** "end-start" compares the end of `a` with the start of `b`, "start-end" the other way round. */
  direction?: "end-start" | "start-end";
}

/** Returns by how many UTF-16 code units the end of one text overlaps the start of the other. */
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
