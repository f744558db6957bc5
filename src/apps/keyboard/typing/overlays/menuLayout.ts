import type { KeyLayout } from "../../shell/KeyLayout";
import { slotUnder } from "../../shell/slotUnder";

export const MENU_INSET = 8;
/** From the keyboard's edges, as for the outermost keys. */
const SIDE = 8;

/**
 * One slot as wide as the key for each item, the first over the key and the
 * others toward the side with more room. Where that is too little, the slots
 * are narrower and the menu moves until all of it is within reach.
 */
export function layOutMenu({ x, width: keyWidth }: KeyLayout, count: number, room: number) {
  const slotWidth = Math.min(keyWidth, (room - 2 * SIDE - 2 * MENU_INSET) / count);
  const width = slotWidth * count + 2 * MENU_INSET;
  const expandsRight = room - x - keyWidth >= x;
  const wanted = expandsRight ? x - MENU_INSET : x + keyWidth + MENU_INSET - width;
  const left = Math.max(SIDE, Math.min(wanted, room - SIDE - width));
  return { left, width, slotWidth, expandsRight };
}

/** Beyond the ends of the menu, the outer items go on. */
export function findMenuItem(key: KeyLayout, count: number, room: number, fingerX: number): number {
  const { left, slotWidth, expandsRight } = layOutMenu(key, count, room);
  const slot = slotUnder(fingerX - left - MENU_INSET, slotWidth, count);
  return expandsRight ? slot : count - 1 - slot;
}
