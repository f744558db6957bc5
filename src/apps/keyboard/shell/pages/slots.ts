export interface Slot {
  id: number;
  page: number;
}

/**
 * Three slots side by side. The middle one is visible. The pages form a ring: the first page
 * follows the last.
 */
export type Slots = readonly [left: Slot, middle: Slot, right: Slot];

export type Direction = "previous" | "next";

const wrapPageIndex = (page: number, pageCount: number) => (page + pageCount) % pageCount;

export function createSlots(page: number, pageCount: number, previousSlots?: Slots): Slots {
  const [left = 0, middle = 1, right = 2] = previousSlots?.map(({ id }) => id) ?? [];
  return [
    { id: left, page: wrapPageIndex(page - 1, pageCount) },
    { id: middle, page },
    { id: right, page: wrapPageIndex(page + 1, pageCount) },
  ];
}

/**
 * Returns the slots after a page change. The slot that moves out at one end is reused at the other
 * end, for the next page in that direction.
 */
export function shiftSlots(
  [left, middle, right]: Slots,
  direction: Direction,
  pageCount: number,
): Slots {
  return direction === "next"
    ? [middle, right, { id: left.id, page: wrapPageIndex(right.page + 1, pageCount) }]
    : [{ id: right.id, page: wrapPageIndex(left.page - 1, pageCount) }, left, middle];
}
