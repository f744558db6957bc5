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
 * Finds the keys under the fingers. A key belongs to the finger that went down
 * on it, wherever that moves. One key is held at a time: fast thumbs overlap,
 * and whoever presses the next key types the one before. So it is with the words
 * and signs that are offered beside the keys.
 */
export class KeyTouchDispatcher {
  readonly targets = new TouchTargets();
  readonly #swipeLock: SwipeLock;
  readonly #fingerTracker = new FingerTracker();
  /** The one that holds a key or an offer. */
  #pressingFinger: Finger | undefined;

  constructor(private readonly options: Options) {
    this.#swipeLock = new SwipeLock(options.swipeInfo.actions);
  }

  /** Listens to the fingers on this keyboard until the returned function is called. */
  startListening(keyboardId: string): () => void {
    const { infoStore, swipeInfo, gestureStore } = this.options;
    // Out of view, the page has felt some of which the phone told another one.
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
    // They lie over the keys.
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
      // Their ends reach the page that comes next.
      this.#fingerTracker.clear();
    };
  }

  /** The views feel a finger on the page, maybe before the phone tells of it. */
  handleViewTouchStart(touch: Touch): void {
    const finger = this.#fingerTracker.startViewTouch(touch);
    const cell = this.#findEnabledCell(finger.start);
    finger.target = this.#findTarget(finger.start, cell);
    if (finger.target) {
      // From here on it is chosen even when something else comes to its place.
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

  /** Before the keyboard's pages hear of it. */
  handleViewTouchMove({ timestamp }: Touch): void {
    this.#swipeLock.handleTouchMove(timestamp);
  }

  handleViewTouchEnd(touch: Touch, isCancelled = false): void {
    const { target, press, isLifted, duration } = this.#fingerTracker.endViewTouch(touch) ?? {};
    if (target?.mayDisappear && !isCancelled)
      this.options.gestureStore.getState().recordDismissTap(touch);
    // The list scrolls.
    if (press && target && isCancelled) this.#cancelCurrentPress();
    else if (press && isLifted) this.#endCurrentPress(() => press.release(duration));
    this.#unlockSwipeIfNoFingerDown();
  }

  /** For a screen reader, which presses without a finger. */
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
    // Looked up anew: the key before may have brought another view.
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
    // The views are about to say whether it was as long as it seems.
    const shouldWaitForDuration = viewTouch && duration === undefined && press?.isLongPress?.();
    if (press && !shouldWaitForDuration) this.#endCurrentPress(() => press.release(duration));
    this.#unlockSwipeIfNoFingerDown();
  }

  #handleNativeTouchCancel(touch: NativeTouch): void {
    if (this.#fingerTracker.endNativeTouch(touch)?.press) this.#endCurrentPress(cancelPress);
    this.#unlockSwipeIfNoFingerDown();
  }

  /** A finger that rests drifts, and would turn the page under the letters of the other. */
  #unlockSwipeIfNoFingerDown(): void {
    if (!this.#fingerTracker.isAnyFingerDown) this.#swipeLock.unlock();
  }

  /** Whatever is held types nothing any more. */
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
    // The call to the host before the picture: the letter must not wait for it.
    endPress(press);
    this.options.infoStore.setState({ pressedCellKey: null, overlay: null });
  }

  #areKeysDisabled(): boolean {
    return this.#isPageDisabled() || this.options.infoStore.getState().isCandidatePanelOpen;
  }

  /** Nothing on the page is there to be touched. */
  #isPageDisabled(): boolean {
    const { swipeInfo, gestureStore } = this.options;
    return gestureStore.getState().isDisabled || swipeInfo.actions.getSwipeGesture();
  }

  #findEnabledCell(point: Point): InputKeyCell | undefined {
    return this.#areKeysDisabled()
      ? undefined
      : findCellAt(this.options.infoStore.getState().getCells(), point);
  }

  /** Never looked for under a finger on a letter: there may be many. */
  #findTarget(point: Point, cell: InputKeyCell | undefined): TouchTarget | undefined {
    if (this.#isPageDisabled() || (cell && cell.key.type !== "composerPanel")) return undefined;
    return this.targets.findTargetAt(point);
  }

  /** A quick swipe from this key chooses a character, and turns no page. */
  #shouldLockSwipe({ key }: InputKeyCell): boolean {
    const { method, viewMode } = this.options.infoStore.getState();
    return Boolean(
      method.behaviors.quickSwipeFlickViews?.includes(viewMode) &&
        (key.type === "character" || key.lockSwipeWhilePressed),
    );
  }
}
