import type {
  KeyboardServiceEvents,
  NativeTouch,
  NativeTouchEvent,
} from "../../../../foundation/native/KeyboardServiceModule";
import { KeyboardInputEventEmitter } from "../../../../keyboard-engine/host/keyboardInputService";
import type { GestureInfo, GestureInfoStore } from "../../shell/gestureInfo";
import type { SwipeInfo } from "../../shell/swipeInfo";
import type { InputMethodInfoStore } from "../inputMethodInfo";
import type { InputKeyCell } from "../keys/buildCells";
import { findCell } from "../keys/findCell";
import type { KeyHold } from "./KeyHold";
import { SwipeLock } from "./SwipeLock";

interface Options {
  info: InputMethodInfoStore;
  swipe: SwipeInfo;
  gestures: GestureInfoStore;
  hold(cell: InputKeyCell, touch: NativeTouch): KeyHold;
}

interface Point {
  x: number;
  y: number;
}

const isSame = (one: Point, other: Point | null) => one.x === other?.x && one.y === other.y;

type TouchEventName = Extract<keyof KeyboardServiceEvents, `onNativeTouch${string}`>;

/**
 * Finds the keys under the fingers. A key belongs to the finger that went down
 * on it, wherever that moves. One key is held at a time: fast thumbs overlap,
 * and whoever presses the next key types the one before.
 */
export class KeyTouches {
  readonly #lock: SwipeLock;
  #held: (KeyHold & { finger: NativeTouch["id"] }) | null = null;
  /** Where each finger went down that the phone has told of. */
  readonly #down = new Map<NativeTouch["id"], Point>();
  /**
   * Where a finger went down that the phone has yet to tell of, and that is not
   * for the keys: it has turned the page, or touched what lay over them.
   */
  #foreign: Point | null = null;

  constructor(private readonly options: Options) {
    this.#lock = new SwipeLock(options.swipe.actions);
  }

  /** Listens to the fingers on this keyboard until the returned function is called. */
  follow(keyboardId: string): () => void {
    const { info, swipe, gestures } = this.options;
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
    ];
    const stopFingers = gestures.subscribe((now, before) => {
      if (!now.isPanning || before.isPanning) return;
      if (now.isSecond) this.#giveUp();
      else if (this.#isCovered()) this.#ignore(now);
    });
    const stopSwipe = swipe.store.subscribe((now) => now.isSwipeGesture && this.#giveUp());
    // They lie over the keys.
    const stopPanel = info.subscribe((now) => now.isCandidatePanelOpen && this.#letGo());
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      stopFingers();
      stopSwipe();
      stopPanel();
      this.#letGo();
      // Their ends reach the page that comes next.
      this.#down.clear();
    };
  }

  /**
   * The views feel a finger on the keys, maybe before the phone tells of it. A
   * key that needs quick swipes holds the page from here on.
   */
  feel(point: Point): void {
    const cell = this.#find(point);
    if (cell && this.#needsPage(cell)) this.#lock.take();
  }

  /** A finger that rests drifts, and would turn the page under the letters of the other. */
  feelNoMore(): void {
    if (this.#down.size === 0) this.#lock.release();
  }

  /** For a screen reader, which presses without a finger. */
  readonly tap = ({ layout: { x, y, width, height } }: InputKeyCell): void => {
    const touch = { id: -1, x: x + width / 2, y: y + height / 2 };
    this.#start(touch);
    this.#lift(touch);
  };

  #start(touch: NativeTouch): void {
    const { info, swipe, hold } = this.options;
    this.#down.set(touch.id, touch);
    if (isSame(touch, this.#foreign)) {
      this.#foreign = null;
      return;
    }
    if (swipe.actions.getSwipeGesture() || !this.#find(touch)) return;
    this.#end((held) => (held.giveWay ?? held.lift)());
    // Looked up anew: the key before may have brought another view.
    const cell = this.#find(touch);
    if (!cell) {
      this.#lock.release();
      return;
    }
    swipe.actions.markKeyPress();
    if (this.#needsPage(cell)) this.#lock.take();
    else this.#lock.takeSoon();
    info.setState({ pressedCell: cell.cellKey });
    this.#held = { finger: touch.id, ...hold(cell, touch) };
  }

  #move(touch: NativeTouch): void {
    if (this.#held?.finger === touch.id) this.#held.move?.(touch);
  }

  #lift(touch: NativeTouch): void {
    this.#down.delete(touch.id);
    if (this.#held?.finger === touch.id) {
      this.#held.move?.(touch);
      this.#end((held) => held.lift());
    }
    this.feelNoMore();
  }

  #cancel(touch: NativeTouch): void {
    this.#down.delete(touch.id);
    if (this.#held?.finger === touch.id) this.#end((held) => held.cancel?.());
    this.feelNoMore();
  }

  /** The finger was not meant for the keys. */
  #giveUp(): void {
    this.#ignore(this.options.gestures.getState());
    this.#letGo();
  }

  /** Of the finger that went down there. */
  #ignore({ startX: x, startY: y }: GestureInfo): void {
    const isKnown = [...this.#down.values()].some((start) => isSame(start, { x, y }));
    this.#foreign = isKnown ? null : { x, y };
  }

  /** Whatever is held types nothing any more. */
  #letGo(): void {
    this.#end((held) => held.cancel?.());
    this.#lock.release();
  }

  #end(how: (held: KeyHold) => void): void {
    const held = this.#held;
    if (!held) return;
    this.#held = null;
    // The call to the host before the picture: the letter must not wait for it.
    how(held);
    this.options.info.setState({ pressedCell: null, overlay: null });
  }

  #isCovered(): boolean {
    const { info, gestures } = this.options;
    return gestures.getState().isDisabled || info.getState().isCandidatePanelOpen;
  }

  #find(point: Point): InputKeyCell | undefined {
    return this.#isCovered() ? undefined : findCell(this.options.info.getState().getCells(), point);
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
