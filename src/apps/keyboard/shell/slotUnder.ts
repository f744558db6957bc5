/** The place in a row of slots at this distance from its start. The outer slots go on for ever. */
export const slotUnder = (distance: number, slotWidth: number, count: number): number =>
  Math.max(0, Math.min(Math.floor(distance / slotWidth), count - 1));
