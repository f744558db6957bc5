export interface PageSlot {
  id: number;
  page: number;
}

/**
 * Three slots side by side. The middle one is visible. The pages form a ring: the first page
 * follows the last.
 */
export type PageSlots = readonly [left: PageSlot, middle: PageSlot, right: PageSlot];

export type PageChangeDirection = "previous" | "next";

const wrapPageIndex = (page: number, pageCount: number) => (page + pageCount) % pageCount;

export function createPageSlots(
  page: number,
  pageCount: number,
  previousSlots?: PageSlots,
): PageSlots {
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
export function shiftPageSlots(
  [left, middle, right]: PageSlots,
  direction: PageChangeDirection,
  pageCount: number,
): PageSlots {
  return direction === "next"
    ? [middle, right, { id: left.id, page: wrapPageIndex(right.page + 1, pageCount) }]
    : [{ id: right.id, page: wrapPageIndex(left.page - 1, pageCount) }, left, middle];
}
