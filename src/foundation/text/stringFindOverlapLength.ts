interface Options {
  /** Length that the texts are known to have in common. It only saves comparisons. */
  startFrom?: number;
  /** Whether the starts or the ends of the texts are compared. */
  direction?: "start" | "end";
}

/** Returns how many UTF-16 code units the ends of two texts have in common, or their starts. */
export function stringFindOverlapLength(
  a: string,
  b: string,
  { startFrom = 0, direction = "end" }: Options = {},
): number {
  const maxLength = Math.min(a.length, b.length);
  const getCodeUnit = (text: string, index: number) =>
    text.charCodeAt(direction === "end" ? text.length - 1 - index : index);
  const takeFromEdge = (text: string, length: number) =>
    direction === "end" ? text.slice(text.length - length) : text.slice(0, length);

  const isStartFromValid =
    startFrom > 0 &&
    startFrom <= maxLength &&
    takeFromEdge(a, startFrom) === takeFromEdge(b, startFrom);
  let length = isStartFromValid ? startFrom : 0;
  while (length < maxLength && getCodeUnit(a, length) === getCodeUnit(b, length)) length++;
  return length;
}
