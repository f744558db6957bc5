import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";
import type { Touch } from "../../shell/gestureInfo";
import type { Point } from "../keys/findCell";
import type { TouchTarget } from "./createTargetPress";
import type { KeyPress } from "./KeyPress";

/** One finger, from its first touch to its last. */
export interface Finger {
  readonly start: Point;
  /** As the phone tells of it. */
  id?: NativeTouch["id"];
  isLifted?: boolean;
  /** As the views feel it: its first touch, and how long it was down by its own time. */
  felt?: Touch;
  duration?: number;
  /** It has turned the page, or touched what lay over the keys, and presses none. */
  isForeign?: boolean;
  /** What it touched beside the keys. */
  offer?: TouchTarget;
  /** What it does with its key or its offer, until it has lifted or given way. */
  hold?: KeyPress;
}

/** Of some only one side ever tells. */
const MOST = 20;

/**
 * The phone tells of each finger by raw touches, and the views feel it: either may come
 * first, even with its end. Both name the place where it came down, and by that it is
 * known again.
 */
export class Fingers {
  /** The newest first. */
  #all: Finger[] = [];

  get areDown(): boolean {
    return this.#all.some(({ id, isLifted }) => id !== undefined && !isLifted);
  }

  press(touch: NativeTouch): Finger {
    const { id, x, y } = touch;
    // Its number is free again: the end of the one before got lost.
    this.lift(touch);
    const finger = this.#meet({ x, y }, (each) => each.id === undefined);
    return Object.assign(finger, { id });
  }

  find({ id }: NativeTouch): Finger | undefined {
    return this.#all.find((each) => each.id === id && !each.isLifted);
  }

  lift(touch: NativeTouch): Finger | undefined {
    const finger = this.find(touch);
    if (finger) finger.isLifted = true;
    return finger;
  }

  feel(touch: Touch): Finger {
    const finger = this.#meet({ x: touch.pageX, y: touch.pageY }, ({ felt }) => !felt);
    return Object.assign(finger, { felt: touch });
  }

  feelNoMore({ identifier, timestamp = Number.NaN }: Touch): Finger | undefined {
    const finger = this.#all.find(
      ({ felt, duration }) => felt?.identifier === identifier && duration === undefined,
    );
    if (finger) finger.duration = timestamp - (finger.felt?.timestamp ?? Number.NaN);
    return finger;
  }

  /** Whichever came down there presses no key. */
  ignore(start: Point): void {
    this.#meet(start).isForeign = true;
  }

  forget(): void {
    this.#all = [];
  }

  /** The newest that came down there and fits, or a new one. */
  #meet(start: Point, fits = (_: Finger) => true): Finger {
    this.#all = this.#all.filter((each) => !isOver(each));
    const known = this.#all.find((each) => isSame(each.start, start) && fits(each));
    if (!known) this.#all = [{ start }, ...this.#all].slice(0, MOST);
    return known ?? (this.#all[0] as Finger);
  }
}

/** Both sides have told of the end. What lies over the page feels its fingers alone. */
const isOver = ({ isLifted, isForeign, felt, duration }: Finger): boolean =>
  isLifted === true && (duration !== undefined || (isForeign === true && !felt));

/** Raw touches and those that the views feel may be rounded differently. */
const isSame = (one: Point, other: Point) => Math.hypot(one.x - other.x, one.y - other.y) < 0.5;
