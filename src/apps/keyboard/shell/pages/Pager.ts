import { Animated } from "react-native";
import { isMotionReduced } from "../../../../ui/motion";
import type { GestureInfo, GestureInfoStore } from "../gestureInfo";
import type { SwipeInfoActions } from "../swipeInfo";
import { type Direction, type Slots, slotsAround, turn } from "./slots";

interface PagerOptions {
  pageCount: number;
  initialPage: number;
  width: number;
  swipe: SwipeInfoActions;
  /** Something on the keyboard needs the pages to stay where they are. */
  isBlocked(): boolean;
  onTurn(slots: Slots): void;
}

/** How far the finger moves before the page follows. Fast typing slides a little on the keys. */
const START_DISTANCE = 10;
const START_DISTANCE_WHILE_TYPING = 35;
const TYPING = 400;

/** A page turns after this share of its width, or for a flick of so many points per millisecond. */
const TURN_SHARE = 0.3;
const TURN_SPEED = 0.5;

/** Where the spring may end: closer than anyone can see. */
const REST = { restDisplacementThreshold: 0.3, restSpeedThreshold: 10 };

/**
 * Turns the keyboard's pages. The track is three widths wide and rests with its
 * middle slot in view; with a single page it never leaves that place.
 */
export class Pager {
  readonly track: Animated.Value;
  /** Where each slot lies in the track. */
  readonly positions: Animated.Value[];
  slots: Slots;

  #width: number;
  #panStartedAt = 0;
  /** The page change that the track is moving to; undefined while it is at rest. */
  #settling: Direction | "back" | undefined;

  constructor(private readonly options: PagerOptions) {
    const { initialPage, pageCount, width } = options;
    this.slots = slotsAround(initialPage, pageCount);
    this.#width = width;
    this.track = new Animated.Value(-width);
    this.positions = this.slots.map((_, place) => new Animated.Value(place * width));
  }

  /** Listens to the finger and to the page switcher until the returned function is called. */
  follow(gestures: GestureInfoStore): () => void {
    const { swipe } = this.options;
    const { deltaXAnim } = gestures.getState();
    const drag = deltaXAnim.addListener(({ value }) => this.#dragged(value));
    const unsubscribe = gestures.subscribe((now, before) => {
      if (now.isPanning === before.isPanning) return;
      if (now.isPanning) this.#panStarted();
      else this.#panEnded(now);
    });
    swipe.registerNavigateToPage((page) => this.#jumpTo(page));
    swipe.setCurrentIndex(this.slots[1].page);
    return () => {
      deltaXAnim.removeListener(drag);
      unsubscribe();
      swipe.registerNavigateToPage(() => {});
      this.#stop();
    };
  }

  layOut(width: number): void {
    if (width === this.#width) return;
    this.#width = width;
    this.#stop();
    this.#place();
  }

  #panStarted(): void {
    this.#panStartedAt = performance.now();
    this.options.swipe.setSwipeGesture(false);
    const settling = this.#settling;
    this.#stop();
    // A new touch never meets a half-turned page.
    if (settling === "previous" || settling === "next") this.#turn(settling);
    else if (settling) this.#place();
  }

  #dragged(distance: number): void {
    const { swipe, isBlocked, pageCount } = this.options;
    if (Math.abs(distance) < 0.5 || isBlocked() || this.#wasLockUsed()) return;
    if (!swipe.getSwipeGesture()) {
      if (Math.abs(distance) <= this.#startDistance()) return;
      swipe.setSwipeGesture(true);
    }
    const reach = pageCount > 1 ? this.#width : 0;
    this.track.setValue(-this.#width + Math.max(-reach, Math.min(reach, distance)));
  }

  #panEnded({ isCancelled, deltaX, pressedAt = 0, liftedAt = 0 }: GestureInfo): void {
    const { swipe, isBlocked } = this.options;
    // Lifted nowhere, it has gone nowhere.
    const distance = isCancelled ? 0 : deltaX;
    const isSwipe = swipe.getSwipeGesture();
    swipe.setSwipeGesture(false);
    if (isBlocked() || this.#wasLockUsed()) {
      if (isSwipe) this.#settle("back");
      return;
    }
    if (!isSwipe && Math.abs(distance) <= this.#startDistance()) return;
    // By the finger's own time: a busy phone hears of it late.
    if (!this.#isFarEnough(Math.abs(distance), liftedAt - pressedAt)) this.#settle("back");
    else this.#settle(distance < 0 ? "next" : "previous");
  }

  /** Shows a page at once; beyond the ends the nearest one. */
  #jumpTo(page: number): void {
    const { pageCount } = this.options;
    this.#stop();
    const nearest = Math.max(0, Math.min(pageCount - 1, page));
    this.#show(slotsAround(nearest, pageCount, this.slots));
  }

  #stop(): void {
    this.#settling = undefined;
    this.track.stopAnimation();
  }

  #startDistance(): number {
    const isTyping = performance.now() - this.options.swipe.getLastKeyPressAt() < TYPING;
    return isTyping ? START_DISTANCE_WHILE_TYPING : START_DISTANCE;
  }

  /** A control has held the pages since the finger went down, and may have let them go. */
  #wasLockUsed(): boolean {
    const { getSwipeLocked, getLastLockAt, getLastUnlockAt } = this.options.swipe;
    return getSwipeLocked() || Math.max(getLastLockAt(), getLastUnlockAt()) >= this.#panStartedAt;
  }

  #isFarEnough(distance: number, duration: number): boolean {
    if (this.options.pageCount < 2) return false;
    return (
      distance > this.#width * TURN_SHARE || (duration > 0 && distance / duration > TURN_SPEED)
    );
  }

  #settle(target: Direction | "back"): void {
    if (isMotionReduced()) {
      if (target === "back") this.#place();
      else this.#turn(target);
      return;
    }
    this.#settling = target;
    const slot = { previous: 0, back: 1, next: 2 }[target];
    Animated.spring(this.track, {
      toValue: -slot * this.#width,
      bounciness: 0,
      speed: 100,
      useNativeDriver: false,
      ...REST,
    }).start(({ finished }) => {
      if (!finished) return;
      this.#settling = undefined;
      if (target !== "back") this.#turn(target);
    });
  }

  #turn(direction: Direction): void {
    this.#show(turn(this.slots, direction, this.options.pageCount));
  }

  /** The page in view does not move: slots and track take their places in one step. */
  #show(slots: Slots): void {
    this.slots = slots;
    this.options.swipe.setCurrentIndex(slots[1].page);
    this.options.onTurn(slots);
    this.#place();
  }

  #place(): void {
    this.slots.forEach(({ id }, place) => {
      this.positions[id]?.setValue(place * this.#width);
    });
    this.track.setValue(-this.#width);
  }
}
