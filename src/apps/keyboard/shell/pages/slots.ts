export interface Slot {
  id: number;
  page: number;
}

/** Three places in a row, the middle one in view. Pages follow each other in a ring. */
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

/** The slot that goes out of reach comes back at the other end, with the page after the next. */
export function shiftSlots(
  [left, middle, right]: Slots,
  direction: Direction,
  pageCount: number,
): Slots {
  return direction === "next"
    ? [middle, right, { id: left.id, page: wrapPageIndex(right.page + 1, pageCount) }]
    : [{ id: right.id, page: wrapPageIndex(left.page - 1, pageCount) }, left, middle];
}
