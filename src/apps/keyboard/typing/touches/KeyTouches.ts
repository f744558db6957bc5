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
import { findCell, type Point } from "../keys/findCell";
import { createTargetPress, type TouchTarget } from "./createTargetPress";
import { type Finger, Fingers } from "./Fingers";
import type { KeyPress } from "./KeyPress";
import { SwipeLock } from "./SwipeLock";
import { TouchTargets } from "./TouchTargets";

interface Options {
  info: InputMethodInfoStore;
  swipe: SwipeInfo;
  gestures: GestureInfoStore;
  pressKey(cell: InputKeyCell, touch: NativeTouch): KeyPress;
}

const placeOfPan = ({ startX: x, startY: y }: GestureInfo): Point => ({ x, y });

const giveWay = (hold: KeyPress) => (hold.releaseEarly ?? hold.release)();
const cancel = (hold: KeyPress) => hold.cancel?.();

type TouchEventName = Extract<keyof KeyboardServiceEvents, `onNativeTouch${string}`>;

/**
 * Finds the keys under the fingers. A key belongs to the finger that went down
 * on it, wherever that moves. One key is held at a time: fast thumbs overlap,
 * and whoever presses the next key types the one before. So it is with the words
 * and signs that are offered beside the keys.
 */
export class KeyTouches {
  readonly targets = new TouchTargets();
  readonly #lock: SwipeLock;
  readonly #fingers = new Fingers();
  /** The one that holds a key or an offer. */
  #holding: Finger | undefined;

  constructor(private readonly options: Options) {
    this.#lock = new SwipeLock(options.swipe.actions);
  }

  /** Listens to the fingers on this keyboard until the returned function is called. */
  follow(keyboardId: string): () => void {
    const { info, swipe, gestures } = this.options;
    // Out of view, the page has felt some of which the phone told another one.
    this.#fingers.forget();
    const on = (name: TouchEventName, each: (touch: NativeTouch) => void) =>
      KeyboardInputEventEmitter.addListener(name, (event: NativeTouchEvent) => {
        if (event.keyboardId && event.keyboardId !== keyboardId) return;
        for (const touch of event.touches) each(touch);
      });
    const subscriptions = [
      on("onNativeTouchStart", (touch) => this.#start(touch)),
      on("onNativeTouchMove", (touch) => this.#move(touch)),
      on("onNativeTouchEnd", (touch) => this.#lift(touch)),
      on("onNativeTouchCancel", (touch) => this.#cancel(touch)),
      inputMethodEngineService.addListener("onCandidatesWillMove", () =>
        this.targets.keepPositions(),
      ),
    ];
    const stopFingers = gestures.subscribe((now, before) => {
      const isNew = now.isPanning && !before.isPanning;
      if (isNew && this.#isCovered()) this.#fingers.ignore(placeOfPan(now));
    });
    const stopSwipe = swipe.store.subscribe((now) => {
      if (!now.isSwipeGesture) return;
      this.#fingers.ignore(placeOfPan(gestures.getState()));
      this.#letGo();
    });
    // They lie over the keys.
    const stopPanel = info.subscribe((now, before) => {
      if (now.isCandidatePanelOpen && !before.isCandidatePanelOpen) this.#letGo();
    });
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      stopFingers();
      stopSwipe();
      stopPanel();
      this.#letGo();
      // Their ends reach the page that comes next.
      this.#fingers.forget();
    };
  }

  /** The views feel a finger on the page, maybe before the phone tells of it. */
  feel(touch: Touch): void {
    const finger = this.#fingers.feel(touch);
    const cell = this.#find(finger.start);
    finger.offer = this.#findOffer(finger.start, cell);
    if (finger.offer) {
      // From here on it is chosen even when something else comes to its place.
      this.#end(giveWay);
      this.#hold(finger, createTargetPress(touch, finger.offer));
    } else if (this.options.gestures.getState().isSecondTap(touch)) {
      finger.isForeign = true;
      if (finger.hold) this.#letGo();
    } else if (cell && this.#needsPage(cell)) {
      this.#lock.take();
    } else if (cell) {
      this.#lock.takeLater(touch.timestamp);
    }
  }

  /** Before the keyboard's pages hear of it. */
  feelMove({ timestamp }: Touch): void {
    this.#lock.moved(timestamp);
  }

  feelNoMore(touch: Touch, isCancelled = false): void {
    const { offer, hold, isLifted, duration } = this.#fingers.feelNoMore(touch) ?? {};
    if (offer?.mayGo && !isCancelled) this.options.gestures.getState().recordDismissTap(touch);
    // The list scrolls.
    if (hold && offer && isCancelled) this.#letGo();
    else if (hold && isLifted) this.#end(() => hold.release(duration));
    this.#releasePage();
  }

  /** For a screen reader, which presses without a finger. */
  readonly tap = ({ layout: { x, y, width, height } }: InputKeyCell): void => {
    const touch = { id: -1, x: x + width / 2, y: y + height / 2 };
    this.#start(touch);
    this.#lift(touch);
  };

  #start(touch: NativeTouch): void {
    const { info, swipe, pressKey } = this.options;
    const finger = this.#fingers.press(touch);
    if (finger.offer || finger.isForeign || !this.#find(touch)) return;
    this.#end(giveWay);
    // Looked up anew: the key before may have brought another view.
    const cell = this.#find(touch);
    if (!cell) return;
    swipe.actions.markKeyPress();
    info.setState({ pressedCell: cell.cellKey });
    this.#hold(finger, pressKey(cell, touch));
  }

  #move(touch: NativeTouch): void {
    this.#fingers.find(touch)?.hold?.move?.(touch);
  }

  #lift(touch: NativeTouch): void {
    const { hold, felt, duration } = this.#fingers.lift(touch) ?? {};
    hold?.move?.(touch);
    // The views are about to say whether it was as long as it seems.
    const isUnsure = felt && duration === undefined && hold?.isLong?.();
    if (hold && !isUnsure) this.#end(() => hold.release(duration));
    this.#releasePage();
  }

  #cancel(touch: NativeTouch): void {
    if (this.#fingers.lift(touch)?.hold) this.#end(cancel);
    this.#releasePage();
  }

  /** A finger that rests drifts, and would turn the page under the letters of the other. */
  #releasePage(): void {
    if (!this.#fingers.areDown) this.#lock.release();
  }

  /** Whatever is held types nothing any more. */
  #letGo(): void {
    this.#end(cancel);
    this.#lock.release();
  }

  #hold(finger: Finger, hold: KeyPress): void {
    finger.hold = hold;
    this.#holding = finger;
  }

  #end(how: (hold: KeyPress) => void): void {
    const hold = this.#holding?.hold;
    if (!this.#holding || !hold) return;
    this.#holding.hold = undefined;
    // The call to the host before the picture: the letter must not wait for it.
    how(hold);
    this.options.info.setState({ pressedCell: null, overlay: null });
  }

  #isCovered(): boolean {
    return this.#isOff() || this.options.info.getState().isCandidatePanelOpen;
  }

  /** Nothing on the page is there to be touched. */
  #isOff(): boolean {
    const { swipe, gestures } = this.options;
    return gestures.getState().isDisabled || swipe.actions.getSwipeGesture();
  }

  #find(point: Point): InputKeyCell | undefined {
    return this.#isCovered() ? undefined : findCell(this.options.info.getState().getCells(), point);
  }

  /** Never looked for under a finger on a letter: there may be many. */
  #findOffer(point: Point, cell: InputKeyCell | undefined): TouchTarget | undefined {
    if (this.#isOff() || (cell && cell.key.type !== "composerPanel")) return undefined;
    return this.targets.find(point);
  }

  /** A quick swipe from this key chooses a character, and turns no page. */
  #needsPage({ key }: InputKeyCell): boolean {
    const { method, viewMode } = this.options.info.getState();
    return Boolean(
      method.behaviors.quickSwipeFlickViews?.includes(viewMode) &&
        (key.type === "character" || key.lockSwipeWhilePressed),
    );
  }
}
