import type { Touch } from "../../shell/gestureInfo";

export interface Point {
  x: number;
  y: number;
}

/** Raw touches and those that the views feel may be rounded differently. */
export const isSame = (one: Point, other: Point | null | undefined) =>
  !!other && Math.hypot(one.x - other.x, one.y - other.y) < 0.5;

export const placeOf = ({ pageX: x, pageY: y }: Touch): Point => ({ x, y });

/** From its first touch to its last, by the phone's clock. */
interface Press {
  finger: Touch["identifier"];
  start: Point;
  beganAt: number;
  /** Once the finger has lifted. */
  duration?: number;
}

/**
 * How long fingers were down, however late the script hears of them. Raw touches have no
 * time: those that the views feel do, and come before them or after.
 */
export class FingerTimes {
  /** The last one of each finger, the newest first. */
  #presses: Press[] = [];

  begin(touch: Touch): void {
    const { identifier: finger, timestamp: beganAt = Number.NaN } = touch;
    const others = this.#presses.filter((press) => press.finger !== finger);
    this.#presses = [{ finger, start: placeOf(touch), beganAt }, ...others];
  }

  end({ identifier, timestamp = Number.NaN }: Touch): Press | undefined {
    const press = this.#presses.find(({ finger }) => finger === identifier);
    if (press) press.duration = timestamp - press.beganAt;
    return press;
  }

  find(start: Point): Press | undefined {
    return this.#presses.find((press) => isSame(press.start, start));
  }
}
