/**
 * Returns the index of the item at this distance from the start of a row. Outside the row, this is
 * the first or the last item.
 */
export const getItemIndexAt = (offset: number, itemWidth: number, itemCount: number): number =>
  Math.max(0, Math.min(Math.floor(offset / itemWidth), itemCount - 1));
