interface Options {
  /** "end-start": the end of `a` against the start of `b`; "start-end": the other way round. */
  direction?: "end-start" | "start-end";
}

/** The longest run of code units with which one text ends and the other begins. */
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
