import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";
import type { Touch } from "../../shell/gestureInfo";
import type { Point } from "../keys/findCellAt";
import type { TouchTarget } from "./createTargetPress";
import type { KeyPress } from "./KeyPress";

/** A finger on the keyboard, tracked from touch-down to touch-up. */
export interface Finger {
  readonly start: Point;
  /**
   * ID of the finger in native touch events. Undefined until the native touch-down event has
   * arrived.
   */
  id?: NativeTouch["id"];
  isLifted?: boolean;
  /** React Native's touch-down event for this finger. */
  viewTouch?: Touch;
  /**
   * Time between touch-down and touch-up in milliseconds, based on the timestamps of React Native's
   * touch events.
   */
  duration?: number;
  /**
   * Whether this touch can't press a key, for example because it became a page swipe or hit
   * something that covers the keys.
   */
  isIgnored?: boolean;
  /** Candidate, syllable or symbol that the finger has touched. */
  target?: TouchTarget;
  /**
   * Current press of a key or target. Undefined once the press has ended, for example because the
   * finger has lifted or another finger has pressed a key.
   */
  press?: KeyPress;
}

/**
 * Maximum number of tracked fingers. This limit is necessary because some touches are reported only
 * by native events or only by React Native, and therefore never count as ended.
 */
const MAX_TRACKED_FINGERS = 20;

/**
 * Matches native touch events with React Native's events for the same finger. Either event can
 * arrive first, even for a touch-up. The two touch-down events are matched by their positions,
 * which differ at most by rounding. Later events are matched by the IDs in the touch-down events.
 */
export class FingerTracker {
  /** Tracked fingers, the newest first. */
  #fingers: Finger[] = [];

  get isAnyFingerDown(): boolean {
    return this.#fingers.some(({ id, isLifted }) => id !== undefined && !isLifted);
  }

  startNativeTouch(touch: NativeTouch): Finger {
    const { id, x, y } = touch;
    // Android reuses an ID only after the finger has lifted. If another finger still has this ID,
    // its touch-up event was lost.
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

  /** Prevents the finger that touched down at this position from pressing a key. */
  ignoreFingerAt(start: Point): void {
    this.#findOrAddFinger(start).isIgnored = true;
  }

  clear(): void {
    this.#fingers = [];
  }

  /**
   * Returns the newest matching finger that touched down at this position. If there is none, adds a
   * new one.
   */
  #findOrAddFinger(start: Point, matches = (_: Finger) => true): Finger {
    this.#fingers = this.#fingers.filter((finger) => !hasTouchEnded(finger));
    const existingFinger = this.#fingers.find(
      (finger) => isSamePosition(finger.start, start) && matches(finger),
    );
    if (!existingFinger)
      this.#fingers = [{ start }, ...this.#fingers].slice(0, MAX_TRACKED_FINGERS);
    return existingFinger ?? (this.#fingers[0] as Finger);
  }
}

/**
 * Whether the touch is over. Normally, both the native events and React Native must have reported
 * the touch-up. If the finger touched something that covers the page, the native event is enough,
 * because the page receives no React Native events for this touch.
 */
const hasTouchEnded = ({ isLifted, isIgnored, viewTouch, duration }: Finger): boolean =>
  isLifted === true && (duration !== undefined || (isIgnored === true && !viewTouch));

/**
 * Allows a small difference, because native and React Native touch events may round coordinates
 * differently.
 */
const isSamePosition = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y) < 0.5;
