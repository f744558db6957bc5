import type { Touch } from "../../shell/gestureInfo";
import type { KeyHold } from "./KeyHold";

/** A finger that slides further than this has thought better of it. */
const AWAY = 50;

export function holdOffer({ pageX, pageY }: Touch, choose: () => void): KeyHold {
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
