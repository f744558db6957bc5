import type {
  KeyboardServiceEvents,
  NativeTouch,
  NativeTouchEvent,
} from "../../../../foundation/native/KeyboardServiceModule";
import { KeyboardInputEventEmitter } from "../../../../keyboard-engine/host/keyboardInputService";
import type { GestureInfoStore } from "../../shell/gestureInfo";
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

type TouchEventName = Extract<keyof KeyboardServiceEvents, `onNativeTouch${string}`>;

/**
 * Finds the keys under the fingers. A key belongs to the finger that went down
 * on it, wherever that moves. One key is held at a time: fast thumbs overlap,
 * and whoever presses the next key types the one before.
 */
export class KeyTouches {
  readonly #lock: SwipeLock;
  #held: (KeyHold & { finger: NativeTouch["id"] }) | null = null;

  constructor(private readonly options: Options) {
    this.#lock = new SwipeLock(options.swipe.actions);
  }

  /** Listens to the fingers on this keyboard until the returned function is called. */
  follow(keyboardId: string): () => void {
    const { info, swipe } = this.options;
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
    // The page follows the finger now, or candidates lie over the keys.
    const stopSwipe = swipe.store.subscribe((now) => now.isSwipeGesture && this.#letGo());
    const stopPanel = info.subscribe((now) => now.isCandidatePanelOpen && this.#letGo());
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      stopSwipe();
      stopPanel();
      this.#letGo();
    };
  }

  #start(touch: NativeTouch): void {
    const { info, gestures, swipe, hold } = this.options;
    const find = () => findCell(info.getState().getCells(), touch);
    const isCovered = gestures.getState().isDisabled || info.getState().isCandidatePanelOpen;
    if (isCovered || swipe.actions.getSwipeGesture() || !find()) return;
    this.#end((held) => (held.giveWay ?? held.lift)());
    // Looked up anew: the key before may have brought another view.
    const cell = find();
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
    if (this.#held?.finger !== touch.id) return;
    this.#held.move?.(touch);
    this.#end((held) => held.lift());
    this.#lock.release();
  }

  #cancel(touch: NativeTouch): void {
    if (this.#held?.finger === touch.id) this.#letGo();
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

  /** A quick swipe from this key chooses a character, and turns no page. */
  #needsPage({ key }: InputKeyCell): boolean {
    const { method, viewMode } = this.options.info.getState();
    return Boolean(
      method.behaviors.quickSwipeFlickViews?.includes(viewMode) &&
        (key.type === "character" || key.lockSwipeWhilePressed),
    );
  }
}
