import { Animated } from "react-native";
import { isMotionReduced } from "../../../../ui/motion";
import type { GestureInfo, GestureInfoStore } from "../gestureInfo";
import type { SwipeInfoActions } from "../swipeInfo";
import {
  createPageSlots,
  type PageChangeDirection,
  type PageSlots,
  shiftPageSlots,
} from "./pageSlots";

interface PagerOptions {
  pageCount: number;
  initialPage: number;
  width: number;
  swipeActions: SwipeInfoActions;
  /** Whether page changes are currently blocked, for example during a dictation. */
  isPagingBlocked(): boolean;
  onPageChange(slots: PageSlots): void;
}

/**
 * Minimum finger movement in points that starts a page swipe. It is larger while the user is
 * typing, because the finger often moves a little during a fast tap.
 */
const MIN_SWIPE_DISTANCE = 10;
const MIN_SWIPE_DISTANCE_WHILE_TYPING = 35;
const TYPING_TIMEOUT_MS = 400;

/**
 * The page changes if the swipe is longer than this fraction of the page's width, or faster than
 * this speed (in points per millisecond).
 */
const PAGE_CHANGE_DISTANCE_RATIO = 0.3;
const MIN_FLICK_SPEED = 0.5;

/** Ends the spring animation as soon as the remaining movement is invisible. */
const SPRING_REST_THRESHOLDS = { restDisplacementThreshold: 0.3, restSpeedThreshold: 10 };

/**
 * Lets the user swipe between the keyboard's pages. The pages are on a track with three slots, each
 * as wide as the keyboard. The middle slot is visible while no swipe is in progress. With a single
 * page, the track never moves.
 */
export class Pager {
  readonly trackOffset: Animated.Value;
  /** Horizontal position of each slot within the track, by slot ID. */
  readonly slotPositions: Animated.Value[];
  slots: PageSlots;

  #width: number;
  #panStartedAt = 0;
  /**
   * Page change that is currently animated. "back" means that the page doesn't change, for example
   * because the swipe was too short. Undefined if there is no animation.
   */
  #animationTarget: PageChangeDirection | "back" | undefined;

  constructor(private readonly options: PagerOptions) {
    const { initialPage, pageCount, width } = options;
    this.slots = createPageSlots(initialPage, pageCount);
    this.#width = width;
    this.trackOffset = new Animated.Value(-width);
    this.slotPositions = this.slots.map((_, index) => new Animated.Value(index * width));
  }

  /** Starts handling swipes and taps on the page switcher. Returns a function that stops it. */
  subscribeToGestures(gestureStore: GestureInfoStore): () => void {
    const { swipeActions } = this.options;
    const { deltaXAnim } = gestureStore.getState();
    const dragListenerId = deltaXAnim.addListener(({ value }) => this.#handleDrag(value));
    const unsubscribe = gestureStore.subscribe((current, previous) => {
      if (current.isPanning === previous.isPanning) return;
      if (current.isPanning) this.#handlePanStart();
      else this.#handlePanEnd(current);
    });
    swipeActions.registerNavigateToPage((page) => this.#jumpToPage(page));
    swipeActions.setCurrentIndex(this.slots[1].page);
    return () => {
      deltaXAnim.removeListener(dragListenerId);
      unsubscribe();
      swipeActions.registerNavigateToPage(() => {});
      this.#stopAnimation();
    };
  }

  setPageWidth(width: number): void {
    if (width === this.#width) return;
    this.#width = width;
    this.#stopAnimation();
    this.#resetSlotPositions();
  }

  #handlePanStart(): void {
    this.#panStartedAt = performance.now();
    this.options.swipeActions.setSwipeGesture(false);
    const interruptedTarget = this.#animationTarget;
    this.#stopAnimation();
    // Complete an interrupted page change immediately. Otherwise, the new touch could hit a page
    // that is only partly visible.
    if (interruptedTarget === "previous" || interruptedTarget === "next")
      this.#changePage(interruptedTarget);
    else if (interruptedTarget) this.#resetSlotPositions();
  }

  #handleDrag(distance: number): void {
    const { swipeActions, isPagingBlocked, pageCount } = this.options;
    if (Math.abs(distance) < 0.5 || isPagingBlocked() || this.#wasSwipeLockedDuringPan()) return;
    if (!swipeActions.getSwipeGesture()) {
      if (Math.abs(distance) <= this.#getMinSwipeDistance()) return;
      swipeActions.setSwipeGesture(true);
    }
    const maxDistance = pageCount > 1 ? this.#width : 0;
    this.trackOffset.setValue(
      -this.#width + Math.max(-maxDistance, Math.min(maxDistance, distance)),
    );
  }

  #handlePanEnd({ isCancelled, deltaX, pressedAt = 0, liftedAt = 0 }: GestureInfo): void {
    const { swipeActions, isPagingBlocked } = this.options;
    // Don't change the page after a cancelled touch.
    const distance = isCancelled ? 0 : deltaX;
    const isSwipe = swipeActions.getSwipeGesture();
    swipeActions.setSwipeGesture(false);
    if (isPagingBlocked() || this.#wasSwipeLockedDuringPan()) {
      if (isSwipe) this.#animateTrackTo("back");
      return;
    }
    if (!isSwipe && Math.abs(distance) <= this.#getMinSwipeDistance()) return;
    // Use the timestamps of the touch events, because a busy device may deliver the events late.
    if (!this.#shouldChangePage(Math.abs(distance), liftedAt - pressedAt))
      this.#animateTrackTo("back");
    else this.#animateTrackTo(distance < 0 ? "next" : "previous");
  }

  /** Switches to a page without an animation. An out-of-range index is clamped. */
  #jumpToPage(page: number): void {
    const { pageCount } = this.options;
    this.#stopAnimation();
    const nearest = Math.max(0, Math.min(pageCount - 1, page));
    this.#updateSlots(createPageSlots(nearest, pageCount, this.slots));
  }

  #stopAnimation(): void {
    this.#animationTarget = undefined;
    this.trackOffset.stopAnimation();
  }

  #getMinSwipeDistance(): number {
    const isTyping =
      performance.now() - this.options.swipeActions.getLastKeyPressAt() < TYPING_TIMEOUT_MS;
    return isTyping ? MIN_SWIPE_DISTANCE_WHILE_TYPING : MIN_SWIPE_DISTANCE;
  }

  /** Whether a control has blocked page swipes at any time since the finger touched down. */
  #wasSwipeLockedDuringPan(): boolean {
    const { getSwipeLocked, getLastLockAt, getLastUnlockAt } = this.options.swipeActions;
    return getSwipeLocked() || Math.max(getLastLockAt(), getLastUnlockAt()) >= this.#panStartedAt;
  }

  #shouldChangePage(distance: number, duration: number): boolean {
    if (this.options.pageCount < 2) return false;
    return (
      distance > this.#width * PAGE_CHANGE_DISTANCE_RATIO ||
      (duration > 0 && distance / duration > MIN_FLICK_SPEED)
    );
  }

  #animateTrackTo(target: PageChangeDirection | "back"): void {
    if (isMotionReduced()) {
      if (target === "back") this.#resetSlotPositions();
      else this.#changePage(target);
      return;
    }
    this.#animationTarget = target;
    const slotIndex = { previous: 0, back: 1, next: 2 }[target];
    Animated.spring(this.trackOffset, {
      toValue: -slotIndex * this.#width,
      bounciness: 0,
      speed: 100,
      useNativeDriver: false,
      ...SPRING_REST_THRESHOLDS,
    }).start(({ finished }) => {
      if (!finished) return;
      this.#animationTarget = undefined;
      if (target !== "back") this.#changePage(target);
    });
  }

  #changePage(direction: PageChangeDirection): void {
    this.#updateSlots(shiftPageSlots(this.slots, direction, this.options.pageCount));
  }

  /**
   * Assigns the pages to the slots and recentres the track at the same time, so that the visible
   * page doesn't jump.
   */
  #updateSlots(slots: PageSlots): void {
    this.slots = slots;
    this.options.swipeActions.setCurrentIndex(slots[1].page);
    this.options.onPageChange(slots);
    this.#resetSlotPositions();
  }

  #resetSlotPositions(): void {
    this.slots.forEach(({ id }, index) => {
      this.slotPositions[id]?.setValue(index * this.#width);
    });
    this.trackOffset.setValue(-this.#width);
  }
}
