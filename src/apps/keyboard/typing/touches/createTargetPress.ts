import type { Touch } from "../../shell/gestureInfo";
import type { Point } from "../keys/findCell";
import type { KeyPress } from "./KeyPress";

/** What is there to be chosen beside the keys, or over them. */
export interface TouchTarget {
  /** Measures its position. The result tells whether a point is in it. */
  locate(): (point: Point) => boolean;
  choose(): void;
  /** It may go with the tap: whoever taps twice does not mean what then comes to light. */
  mayGo: boolean;
}

/** A finger that slides further than this has thought better of it. */
const AWAY = 50;

export function createTargetPress({ pageX, pageY }: Touch, { choose }: TouchTarget): KeyPress {
  let isAway = false;
  return {
    move({ x, y }) {
      isAway = Math.hypot(x - pageX, y - pageY) > AWAY;
    },
    release() {
      if (!isAway) choose();
    },
  };
}
