import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";
import type { Touch } from "../../shell/gestureInfo";
import type { Point } from "../keys/findCellAt";
import type { TouchTarget } from "./createTargetPress";
import type { KeyPress } from "./KeyPress";

/** A finger on the keyboard, from touch-down to touch-up. */
export interface Finger {
  readonly start: Point;
  /** ID in the native touch events. Undefined until the native touch-down event has arrived. */
  id?: NativeTouch["id"];
  isLifted?: boolean;
  /** Touch-down event of React Native's views. */
  viewTouch?: Touch;
  /** Time between touch-down and touch-up, by the timestamps of React Native's touch events. */
  duration?: number;
  /**
   * Whether the finger must not press a key, because it has changed the page or touched something
   * that covers the keys.
   */
  isIgnored?: boolean;
  /** Candidate, syllable or symbol that the finger has touched. */
  target?: TouchTarget;
  /**
   * Press of a key or target. Undefined after the finger has lifted or another finger has pressed a
   * key.
   */
  press?: KeyPress;
}

/**
 * Maximum number of tracked fingers. Some touches are reported only by native events or only by
 * React Native, so they are never recognised as ended.
 */
const MAX_TRACKED_FINGERS = 20;

/**
 * Matches native touch events with the touch events of React Native's views. Either can arrive
 * first, even the touch-up. The position of the touch-down is the same in both, and identifies the
 * finger.
 */
export class FingerTracker {
  /** Tracked fingers, the newest first. */
  #fingers: Finger[] = [];

  get isAnyFingerDown(): boolean {
    return this.#fingers.some(({ id, isLifted }) => id !== undefined && !isLifted);
  }

  startNativeTouch(touch: NativeTouch): Finger {
    const { id, x, y } = touch;
    // Android uses this ID for a new finger, so the touch-up event of the previous one was lost.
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

  /** Prevents the finger that has touched down at this position from pressing a key. */
  ignoreFingerAt(start: Point): void {
    this.#findOrAddFinger(start).isIgnored = true;
  }

  clear(): void {
    this.#fingers = [];
  }

  /**
   * Returns the newest matching finger that has touched down at this position, or adds a new one.
   */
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

/**
 * Whether both the native events and React Native have reported the touch-up. If the finger has
 * touched something that covers the page, the page receives no React Native events, and the native
 * one is enough.
 */
const hasEnded = ({ isLifted, isIgnored, viewTouch, duration }: Finger): boolean =>
  isLifted === true && (duration !== undefined || (isIgnored === true && !viewTouch));

/**
 * The coordinates of native touch events and React Native's touch events may be rounded
 * differently.
 */
const isSamePosition = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y) < 0.5;
