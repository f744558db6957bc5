interface Options {
  /** A length that the texts are known to share; it only saves comparisons. */
  startFrom?: number;
  /** Which ends are compared. */
  direction?: "start" | "end";
}

/** How many code units the two texts share at their ends, or at their beginnings. */
export function stringFindOverlapLength(
  a: string,
  b: string,
  { startFrom = 0, direction = "end" }: Options = {},
): number {
  const most = Math.min(a.length, b.length);
  const unit = (text: string, index: number) =>
    text.charCodeAt(direction === "end" ? text.length - 1 - index : index);
  const share = (text: string, length: number) =>
    direction === "end" ? text.slice(text.length - length) : text.slice(0, length);

  const isKnown = startFrom > 0 && startFrom <= most && share(a, startFrom) === share(b, startFrom);
  let length = isKnown ? startFrom : 0;
  while (length < most && unit(a, length) === unit(b, length)) length++;
  return length;
}
