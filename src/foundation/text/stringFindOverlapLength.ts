interface Options {
  /**
   * Number of code units that are expected to match. They are compared all at once first, because
   * that is faster than one by one.
   */
  startFrom?: number;
  /** Whether to compare the strings from their start or from their end. */
  direction?: "start" | "end";
}

/** Returns the length of the common suffix (or prefix) of two strings, in UTF-16 code units. */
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
