import type { Touch } from "../../shell/gestureInfo";
import type { Point } from "../keys/findCellAt";
import type { KeyPress } from "./KeyPress";

/** What is there to be chosen beside the keys, or over them. */
export interface TouchTarget {
  /** Measures its position. The result tells whether a point is in it. */
  createHitTest(): (point: Point) => boolean;
  select(): void;
  /** It may go with the tap: whoever taps twice does not mean what then comes to light. */
  mayDisappear: boolean;
}

/** A finger that slides further than this has thought better of it. */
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
