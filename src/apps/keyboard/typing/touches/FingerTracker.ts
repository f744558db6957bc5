import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";
import type { Touch } from "../../shell/gestureInfo";
import type { Point } from "../keys/findCellAt";
import type { TouchTarget } from "./createTargetPress";
import type { KeyPress } from "./KeyPress";

/** One finger, from its first touch to its last. */
export interface Finger {
  readonly start: Point;
  /** As the phone tells of it. */
  id?: NativeTouch["id"];
  isLifted?: boolean;
  /** As the views feel it: its first touch, and how long it was down by its own time. */
  viewTouch?: Touch;
  duration?: number;
  /** It has turned the page, or touched what lay over the keys, and presses none. */
  isIgnored?: boolean;
  /** What it touched beside the keys. */
  target?: TouchTarget;
  /** What it does with its key or its offer, until it has lifted or given way. */
  press?: KeyPress;
}

/** Of some only one side ever tells. */
const MAX_TRACKED_FINGERS = 20;

/**
 * The phone tells of each finger by raw touches, and the views feel it: either may come
 * first, even with its end. Both name the place where it came down, and by that it is
 * known again.
 */
export class FingerTracker {
  /** The newest first. */
  #fingers: Finger[] = [];

  get isAnyFingerDown(): boolean {
    return this.#fingers.some(({ id, isLifted }) => id !== undefined && !isLifted);
  }

  startNativeTouch(touch: NativeTouch): Finger {
    const { id, x, y } = touch;
    // Its number is free again: the end of the one before got lost.
    this.endNativeTouch(touch);
    const finger = this.#findOrAddFinger({ x, y }, (finger) => finger.id === undefined);
    return Object.assign(finger, { id });
  }

  findByNativeTouch({ id }: NativeTouch): Finger | undefined {
    return this.#fingers.find((finger) => finger.id === id && !finger.isLifted);
  }

  endNativeTouch(touch: NativeTouch): Finger | undefined {
    const finger = this.findByNativeTouch(touch);
    if (finger) finger.isLifted = true;
    return finger;
  }

  startViewTouch(touch: Touch): Finger {
    const finger = this.#findOrAddFinger(
      { x: touch.pageX, y: touch.pageY },
      ({ viewTouch }) => !viewTouch,
    );
    return Object.assign(finger, { viewTouch: touch });
  }

  endViewTouch({ identifier, timestamp = Number.NaN }: Touch): Finger | undefined {
    const finger = this.#fingers.find(
      ({ viewTouch, duration }) => viewTouch?.identifier === identifier && duration === undefined,
    );
    if (finger) finger.duration = timestamp - (finger.viewTouch?.timestamp ?? Number.NaN);
    return finger;
  }

  /** Whichever came down there presses no key. */
  ignoreFingerAt(start: Point): void {
    this.#findOrAddFinger(start).isIgnored = true;
  }

  clear(): void {
    this.#fingers = [];
  }

  /** The newest that came down there and fits, or a new one. */
  #findOrAddFinger(start: Point, matches = (_: Finger) => true): Finger {
    this.#fingers = this.#fingers.filter((finger) => !hasEnded(finger));
    const existingFinger = this.#fingers.find(
      (finger) => isSamePosition(finger.start, start) && matches(finger),
    );
    if (!existingFinger)
      this.#fingers = [{ start }, ...this.#fingers].slice(0, MAX_TRACKED_FINGERS);
    return existingFinger ?? (this.#fingers[0] as Finger);
  }
}

/** Both sides have told of the end. What lies over the page feels its fingers alone. */
const hasEnded = ({ isLifted, isIgnored, viewTouch, duration }: Finger): boolean =>
  isLifted === true && (duration !== undefined || (isIgnored === true && !viewTouch));

/** Raw touches and those that the views feel may be rounded differently. */
const isSamePosition = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y) < 0.5;
