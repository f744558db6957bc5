export interface Slot {
  id: number;
  page: number;
}

/** Three places in a row, the middle one in view. Pages follow each other in a ring. */
export type Slots = readonly [left: Slot, middle: Slot, right: Slot];

export type Direction = "previous" | "next";

const inRing = (page: number, count: number) => (page + count) % count;

export function slotsAround(page: number, count: number, slots?: Slots): Slots {
  const [left = 0, middle = 1, right = 2] = slots?.map(({ id }) => id) ?? [];
  return [
    { id: left, page: inRing(page - 1, count) },
    { id: middle, page },
    { id: right, page: inRing(page + 1, count) },
  ];
}

/** The slot that goes out of reach comes back at the other end, with the page after the next. */
export function turn([left, middle, right]: Slots, direction: Direction, count: number): Slots {
  return direction === "next"
    ? [middle, right, { id: left.id, page: inRing(right.page + 1, count) }]
    : [{ id: right.id, page: inRing(left.page - 1, count) }, left, middle];
}
