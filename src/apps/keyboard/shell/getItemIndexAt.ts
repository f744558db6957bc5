/** The place in a row of slots at this distance from its start. The outer slots go on for ever. */
export const getItemIndexAt = (offset: number, itemWidth: number, itemCount: number): number =>
  Math.max(0, Math.min(Math.floor(offset / itemWidth), itemCount - 1));
