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
import type { InputKeyCell } from "../keys/buildKeyCells";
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
 * Assigns touches to keys. A finger presses the key on which it touched down, even if it then moves
 * elsewhere. Only one key can be pressed at a time. When fast thumbs overlap, touching the second
 * key immediately types the first one. The candidates, syllables and symbols next to the keys work
 * in the same way.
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

  /** Starts handling the touches on this keyboard. Returns a function that stops this. */
  startListening(keyboardId: string): () => void {
    const { infoStore, swipeInfo, gestureStore } = this.options;
    // Discard old touches. While the page was out of view, its views may have received touches
    // whose native events went to another page.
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
        this.targets.rememberTargetPositions(),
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
    // Cancel the current key press when the candidate panel opens, because the panel covers the
    // keys.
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
      // Discard the current touches, because their touch-up events will go to the next page.
      this.#fingerTracker.clear();
    };
  }

  /** Handles a React Native touch-down event. It may arrive before or after the native event. */
  handleViewTouchStart(touch: Touch): void {
    const finger = this.#fingerTracker.startViewTouch(touch);
    const cell = this.#findEnabledCell(finger.start);
    finger.target = this.#findTarget(finger.start, cell);
    if (finger.target) {
      // The finger will select this target when it lifts, even if another target has taken its
      // place by then.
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

  /**
   * Handles a React Native touch-move event. Called before the pager receives the event, so that
   * page swipes can still be blocked.
   */
  handleViewTouchMove({ timestamp }: Touch): void {
    this.#swipeLock.handleTouchMove(timestamp);
  }

  handleViewTouchEnd(touch: Touch, isCancelled = false): void {
    const { target, press, isLifted, duration } = this.#fingerTracker.endViewTouch(touch) ?? {};
    if (target?.mayDisappear && !isCancelled)
      this.options.gestureStore.getState().recordDismissTap(touch);
    // React Native cancels the touch when the list of targets starts to scroll.
    if (press && target && isCancelled) this.#cancelCurrentPress();
    else if (press && isLifted) this.#endCurrentPress(() => press.release(duration));
    this.#unlockSwipeIfNoFingerDown();
  }

  /** Simulates a tap on a key, for example when a screen reader presses it. */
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
    // Look up the key again, because ending the previous press may have switched the view.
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
    // The long-press timer may have fired too early. If so, wait for React Native's touch-up event,
    // which provides the real duration.
    const shouldWaitForDuration = viewTouch && duration === undefined && press?.isLongPress?.();
    if (press && !shouldWaitForDuration) this.#endCurrentPress(() => press.release(duration));
    this.#unlockSwipeIfNoFingerDown();
  }

  #handleNativeTouchCancel(touch: NativeTouch): void {
    if (this.#fingerTracker.endNativeTouch(touch)?.press) this.#endCurrentPress(cancelPress);
    this.#unlockSwipeIfNoFingerDown();
  }

  /**
   * Unblocks page swipes only after all fingers have lifted. Otherwise, a resting finger that moves
   * slightly could change the page while another finger is typing.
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
    // Send the text to the host app before updating the state. Otherwise, the text would have to
    // wait for a re-render.
    endPress(press);
    this.options.infoStore.setState({ pressedCellKey: null, overlay: null });
  }

  #areKeysDisabled(): boolean {
    return this.#isPageDisabled() || this.options.infoStore.getState().isCandidatePanelOpen;
  }

  /**
   * Whether the page ignores all touches, because a notice covers it or the user is swiping to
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
   * Returns the candidate, syllable or symbol at this position. Skips the search if there is a key
   * at this position, because searching measures every target.
   */
  #findTarget(point: Point, cell: InputKeyCell | undefined): TouchTarget | undefined {
    if (this.#isPageDisabled() || (cell && cell.key.type !== "composerPanel")) return undefined;
    return this.targets.findTargetAt(point);
  }

  /**
   * Whether swipes from this key never change the page, for example because they select a
   * character.
   */
  #shouldLockSwipe({ key }: InputKeyCell): boolean {
    const { method, viewMode } = this.options.infoStore.getState();
    return Boolean(
      method.behaviors.quickSwipeFlickViews?.includes(viewMode) &&
        (key.type === "character" || key.lockSwipeWhilePressed),
    );
  }
}
