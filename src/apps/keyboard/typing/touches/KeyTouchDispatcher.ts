import type {
  KeyboardServiceEvents,
  NativeTouch,
  NativeTouchEvent,
} from "../../../../foundation/native/KeyboardServiceModule";
import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { KeyboardInputEventEmitter } from "../../../../keyboard-engine/host/keyboardInputService";
import type { GestureInfo, GestureInfoStore, Touch } from "../../shell/gestureInfo";
import type { SwipeInfo } from "../../shell/swipeInfo";
import type { InputMethodInfoStore } from "../inputMethodInfo";
import type { InputKeyCell } from "../keys/buildCells";
import { findCellAt, type Point } from "../keys/findCellAt";
import { createTargetPress, type TouchTarget } from "./createTargetPress";
import { type Finger, FingerTracker } from "./FingerTracker";
import type { KeyPress } from "./KeyPress";
import { SwipeLock } from "./SwipeLock";
import { TouchTargets } from "./TouchTargets";

interface Options {
  infoStore: InputMethodInfoStore;
  swipeInfo: SwipeInfo;
  gestureStore: GestureInfoStore;
  pressKey(cell: InputKeyCell, touch: NativeTouch): KeyPress;
}

const getPanStart = ({ startX: x, startY: y }: GestureInfo): Point => ({ x, y });

const releasePressEarly = (press: KeyPress) => (press.releaseEarly ?? press.release)();
const cancelPress = (press: KeyPress) => press.cancel?.();

type TouchEventName = Extract<keyof KeyboardServiceEvents, `onNativeTouch${string}`>;

/**
 * Assigns touches to keys. A key belongs to the finger that has touched down on it, wherever that
 * finger moves. Only one key is pressed at a time: if fast thumbs overlap, the second touch types
 * the first key. The same applies to the candidates, syllables and symbols next to the keys.
 */
export class KeyTouchDispatcher {
  readonly targets = new TouchTargets();
  readonly #swipeLock: SwipeLock;
  readonly #fingerTracker = new FingerTracker();
  /** Finger that currently presses a key, candidate, syllable or symbol. */
  #pressingFinger: Finger | undefined;

  constructor(private readonly options: Options) {
    this.#swipeLock = new SwipeLock(options.swipeInfo.actions);
  }

  /** Handles the touches on this keyboard until the returned function is called. */
  startListening(keyboardId: string): () => void {
    const { infoStore, swipeInfo, gestureStore } = this.options;
    // While the page was out of view, its views may have received touches whose native events went
    // to another page.
    this.#fingerTracker.clear();
    const addTouchListener = (eventName: TouchEventName, onTouch: (touch: NativeTouch) => void) =>
      KeyboardInputEventEmitter.addListener(eventName, (event: NativeTouchEvent) => {
        if (event.keyboardId && event.keyboardId !== keyboardId) return;
        for (const touch of event.touches) onTouch(touch);
      });
    const subscriptions = [
      addTouchListener("onNativeTouchStart", (touch) => this.#handleNativeTouchStart(touch)),
      addTouchListener("onNativeTouchMove", (touch) => this.#handleNativeTouchMove(touch)),
      addTouchListener("onNativeTouchEnd", (touch) => this.#handleNativeTouchEnd(touch)),
      addTouchListener("onNativeTouchCancel", (touch) => this.#handleNativeTouchCancel(touch)),
      inputMethodEngineService.addListener("onCandidatesWillMove", () =>
        this.targets.rememberPositions(),
      ),
    ];
    const unsubscribeFromGestures = gestureStore.subscribe((current, previous) => {
      const isPanStart = current.isPanning && !previous.isPanning;
      if (isPanStart && this.#areKeysDisabled())
        this.#fingerTracker.ignoreFingerAt(getPanStart(current));
    });
    const unsubscribeFromSwipe = swipeInfo.store.subscribe((current) => {
      if (!current.isSwipeGesture) return;
      this.#fingerTracker.ignoreFingerAt(getPanStart(gestureStore.getState()));
      this.#cancelCurrentPress();
    });
    // The candidate panel covers the keys when it opens, so the pressed key must not be typed.
    const unsubscribeFromInfo = infoStore.subscribe((current, previous) => {
      if (current.isCandidatePanelOpen && !previous.isCandidatePanelOpen)
        this.#cancelCurrentPress();
    });
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      unsubscribeFromGestures();
      unsubscribeFromSwipe();
      unsubscribeFromInfo();
      this.#cancelCurrentPress();
      // The touch-up events of these fingers will go to the next page.
      this.#fingerTracker.clear();
    };
  }

  /**
   * Handles a touch-down event of the page's views. It may arrive before or after the native event.
   */
  handleViewTouchStart(touch: Touch): void {
    const finger = this.#fingerTracker.startViewTouch(touch);
    const cell = this.#findEnabledCell(finger.start);
    finger.target = this.#findTarget(finger.start, cell);
    if (finger.target) {
      // From now on, this target will be selected, even if another one replaces it before the
      // finger lifts.
      this.#endCurrentPress(releasePressEarly);
      this.#startPress(finger, createTargetPress(touch, finger.target));
    } else if (this.options.gestureStore.getState().isAccidentalTap(touch)) {
      finger.isIgnored = true;
      if (finger.press) this.#cancelCurrentPress();
    } else if (cell && this.#shouldLockSwipe(cell)) {
      this.#swipeLock.lock();
    } else if (cell) {
      this.#swipeLock.lockAfterDelay(touch.timestamp);
    }
  }

  /** Runs before the pager receives the event, so that it can still lock the page. */
  handleViewTouchMove({ timestamp }: Touch): void {
    this.#swipeLock.handleTouchMove(timestamp);
  }

  handleViewTouchEnd(touch: Touch, isCancelled = false): void {
    const { target, press, isLifted, duration } = this.#fingerTracker.endViewTouch(touch) ?? {};
    if (target?.mayDisappear && !isCancelled)
      this.options.gestureStore.getState().recordDismissTap(touch);
    // The touch is cancelled when the list of targets starts to scroll.
    if (press && target && isCancelled) this.#cancelCurrentPress();
    else if (press && isLifted) this.#endCurrentPress(() => press.release(duration));
    this.#unlockSwipeIfNoFingerDown();
  }

  /** Taps a key without a touch, for example for a screen reader. */
  readonly tapCell = ({ layout: { x, y, width, height } }: InputKeyCell): void => {
    const touch = { id: -1, x: x + width / 2, y: y + height / 2 };
    this.#handleNativeTouchStart(touch);
    this.#handleNativeTouchEnd(touch);
  };

  #handleNativeTouchStart(touch: NativeTouch): void {
    const { infoStore, swipeInfo, pressKey } = this.options;
    const finger = this.#fingerTracker.startNativeTouch(touch);
    if (finger.target || finger.isIgnored || !this.#findEnabledCell(touch)) return;
    this.#endCurrentPress(releasePressEarly);
    // Searched again, because the previous key may have switched the view.
    const cell = this.#findEnabledCell(touch);
    if (!cell) return;
    swipeInfo.actions.markKeyPress();
    infoStore.setState({ pressedCellKey: cell.cellKey });
    this.#startPress(finger, pressKey(cell, touch));
  }

  #handleNativeTouchMove(touch: NativeTouch): void {
    this.#fingerTracker.findByNativeTouch(touch)?.press?.move?.(touch);
  }

  #handleNativeTouchEnd(touch: NativeTouch): void {
    const { press, viewTouch, duration } = this.#fingerTracker.endNativeTouch(touch) ?? {};
    press?.move?.(touch);
    // The long-press timer may have fired too early. React Native's touch event will arrive soon
    // and has the real duration.
    const shouldWaitForDuration = viewTouch && duration === undefined && press?.isLongPress?.();
    if (press && !shouldWaitForDuration) this.#endCurrentPress(() => press.release(duration));
    this.#unlockSwipeIfNoFingerDown();
  }

  #handleNativeTouchCancel(touch: NativeTouch): void {
    if (this.#fingerTracker.endNativeTouch(touch)?.press) this.#endCurrentPress(cancelPress);
    this.#unlockSwipeIfNoFingerDown();
  }

  /**
   * Unlocks the page only after all fingers have lifted. A resting finger drifts, and would change
   * the page while the other one types.
   */
  #unlockSwipeIfNoFingerDown(): void {
    if (!this.#fingerTracker.isAnyFingerDown) this.#swipeLock.unlock();
  }

  /** Ends the current press without typing anything. */
  #cancelCurrentPress(): void {
    this.#endCurrentPress(cancelPress);
    this.#swipeLock.unlock();
  }

  #startPress(finger: Finger, press: KeyPress): void {
    finger.press = press;
    this.#pressingFinger = finger;
  }

  #endCurrentPress(endPress: (press: KeyPress) => void): void {
    const press = this.#pressingFinger?.press;
    if (!this.#pressingFinger || !press) return;
    this.#pressingFinger.press = undefined;
    // The text is sent to the host app before the state changes, so that it doesn't wait for a
    // re-render.
    endPress(press);
    this.options.infoStore.setState({ pressedCellKey: null, overlay: null });
  }

  #areKeysDisabled(): boolean {
    return this.#isPageDisabled() || this.options.infoStore.getState().isCandidatePanelOpen;
  }

  /**
   * Whether the whole page ignores touches, because a notice covers it or the user swipes to
   * another page.
   */
  #isPageDisabled(): boolean {
    const { swipeInfo, gestureStore } = this.options;
    return gestureStore.getState().isDisabled || swipeInfo.actions.getSwipeGesture();
  }

  #findEnabledCell(point: Point): InputKeyCell | undefined {
    return this.#areKeysDisabled()
      ? undefined
      : findCellAt(this.options.infoStore.getState().getCells(), point);
  }

  /**
   * Returns the candidate, syllable or symbol at this position. If there is a key, nothing is
   * searched: there may be many targets, and each has to be measured.
   */
  #findTarget(point: Point, cell: InputKeyCell | undefined): TouchTarget | undefined {
    if (this.#isPageDisabled() || (cell && cell.key.type !== "composerPanel")) return undefined;
    return this.targets.findTargetAt(point);
  }

  /** Whether a quick swipe from this key selects a character instead of changing the page. */
  #shouldLockSwipe({ key }: InputKeyCell): boolean {
    const { method, viewMode } = this.options.infoStore.getState();
    return Boolean(
      method.behaviors.quickSwipeFlickViews?.includes(viewMode) &&
        (key.type === "character" || key.lockSwipeWhilePressed),
    );
  }
}
