import type { Touch } from "../../shell/gestureInfo";
import type { Point } from "../keys/findCellAt";
import type { KeyPress } from "./KeyPress";

/** Candidate, syllable or symbol that the user can touch, next to the keys or above them. */
export interface TouchTarget {
  /**
   * Measures the target's position, and returns a function that checks whether a point is inside
   * it.
   */
  createHitTest(): (point: Point) => boolean;
  select(): void;
  /**
   * Whether the target may disappear when it is tapped. If so, the second tap of a double tap is
   * ignored, because it would hit whatever has replaced the target.
   */
  mayDisappear: boolean;
}

/**
 * Maximum distance in points between touch-down and touch-up. If the finger moves further, the
 * target isn't selected.
 */
const MAX_TAP_MOVEMENT = 50;

export function createTargetPress({ pageX, pageY }: Touch, { select }: TouchTarget): KeyPress {
  let hasMovedAway = false;
  return {
    move({ x, y }) {
      hasMovedAway = Math.hypot(x - pageX, y - pageY) > MAX_TAP_MOVEMENT;
    },
    release() {
      if (!hasMovedAway) select();
    },
  };
}
