/**
 * Returns the index of the item at `offset` points from the start of a row, clamped to the first
 * and last item.
 */
export const getItemIndexAt = (offset: number, itemWidth: number, itemCount: number): number =>
  Math.max(0, Math.min(Math.floor(offset / itemWidth), itemCount - 1));
