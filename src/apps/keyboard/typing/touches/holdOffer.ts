import type { Touch } from "../../shell/gestureInfo";
import type { Point } from "../keys/findCell";
import type { KeyHold } from "./KeyHold";

/** What is there to be chosen beside the keys, or over them. */
export interface Offer {
  /** Measures its position. The result tells whether a point is in it. */
  locate(): (point: Point) => boolean;
  choose(): void;
  /** It may go with the tap: whoever taps twice does not mean what then comes to light. */
  mayGo: boolean;
}

/** A finger that slides further than this has thought better of it. */
const AWAY = 50;

export function holdOffer({ pageX, pageY }: Touch, { choose }: Offer): KeyHold {
  let isAway = false;
  return {
    move({ x, y }) {
      isAway = Math.hypot(x - pageX, y - pageY) > AWAY;
    },
    lift() {
      if (!isAway) choose();
    },
  };
}
