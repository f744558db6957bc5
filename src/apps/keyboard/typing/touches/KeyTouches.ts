import type {
  KeyboardServiceEvents,
  NativeTouch,
  NativeTouchEvent,
} from "../../../../foundation/native/KeyboardServiceModule";
import { KeyboardInputEventEmitter } from "../../../../keyboard-engine/host/keyboardInputService";
import type { GestureInfo, GestureInfoStore, Touch } from "../../shell/gestureInfo";
import type { SwipeInfo } from "../../shell/swipeInfo";
import type { InputMethodInfoStore } from "../inputMethodInfo";
import type { InputKeyCell } from "../keys/buildCells";
import { findCell } from "../keys/findCell";
import { FingerTimes, isSame, type Point, placeOf } from "./FingerTimes";
import { holdOffer } from "./holdOffer";
import type { KeyHold } from "./KeyHold";
import { SwipeLock } from "./SwipeLock";

interface Options {
  info: InputMethodInfoStore;
  swipe: SwipeInfo;
  gestures: GestureInfoStore;
  hold(cell: InputKeyCell, touch: NativeTouch): KeyHold;
}

/** What is there to be chosen beside the keys, or over them. */
export interface Offer {
  isAt(point: Point): boolean;
  choose(): void;
  /** It may go with the tap: whoever taps twice does not mean what then comes to light. */
  mayGo: boolean;
}

interface Held extends KeyHold {
  /** Null until the phone has told of it. */
  finger: NativeTouch["id"] | null;
  start: Point;
  /** The phone has told so, and the views are about to say when it was. */
  isLifted?: boolean;
}

const placeOfPan = ({ startX: x, startY: y }: GestureInfo): Point => ({ x, y });

const giveWay = (held: KeyHold) => (held.giveWay ?? held.lift)();

type TouchEventName = Extract<keyof KeyboardServiceEvents, `onNativeTouch${string}`>;

/**
 * Finds the keys under the fingers. A key belongs to the finger that went down
 * on it, wherever that moves. One key is held at a time: fast thumbs overlap,
 * and whoever presses the next key types the one before. So it is with the words
 * and signs that are offered beside the keys.
 */
export class KeyTouches {
  readonly #lock: SwipeLock;
  #held: Held | null = null;
  /** Where each finger went down that the phone has told of. */
  readonly #down = new Map<NativeTouch["id"], Point>();
  readonly #times = new FingerTimes();
  readonly #offers = new Set<{ readonly current: Offer }>();
  /** Under each finger, with how to let go of it. */
  readonly #touched = new Map<Touch["identifier"], { mayGo: boolean; letGo(): void }>();
  /**
   * Where a finger went down that the phone has yet to tell of, and that is not
   * for the keys: it has turned the page, or touched what lay over them.
   */
  #foreign: Point | null = null;
  /** Where a finger went down that had lifted again before a view felt it. */
  #unfelt: Point | null = null;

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
      const isNew = now.isPanning && !before.isPanning;
      if (isNew && this.#isCovered()) this.#ignore(placeOfPan(now));
    });
    const stopSwipe = swipe.store.subscribe((now) => {
      if (!now.isSwipeGesture) return;
      this.#ignore(placeOfPan(gestures.getState()));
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
      this.#down.clear();
    };
  }

  /** Until the returned function is called. */
  offer(offer: { readonly current: Offer }): () => void {
    this.#offers.add(offer);
    return () => void this.#offers.delete(offer);
  }

  /**
   * The views feel a finger on the page, maybe before the phone tells of it. A key
   * that needs quick swipes holds the keyboard's page from here on.
   */
  feel(touch: Touch): void {
    const point = placeOf(touch);
    const cell = this.#find(point);
    const offer = this.#findOffer(point, cell);
    // The end of the touch before is lost when the view under it goes.
    this.#touched.delete(touch.identifier);
    if (offer) this.#touched.set(touch.identifier, this.#hold(touch, offer));
    this.#times.begin(touch);
    this.#unfelt = null;
    if (offer) return;
    if (this.options.gestures.getState().isSecondTap(touch)) {
      this.#ignore(point);
      if (isSame(point, this.#held?.start)) this.#letGo();
      return;
    }
    if (!cell) return;
    if (this.#needsPage(cell)) this.#lock.take();
    else this.#lock.takeLater(touch.timestamp);
  }

  /** Before the keyboard's pages hear of it. */
  feelMove({ timestamp }: Touch): void {
    this.#lock.moved(timestamp);
  }

  /** From then on it is held like a key, and chosen even when something else has come to its place. */
  #hold(touch: Touch, { choose, mayGo }: Offer) {
    this.#end(giveWay);
    const start = placeOf(touch);
    const [finger = null] = [...this.#down].find(([, down]) => isSame(start, down)) ?? [];
    const isLifted = isSame(start, this.#unfelt);
    const held = { ...holdOffer(touch, choose), finger, start, isLifted };
    this.#held = held;
    const letGo = () => {
      if (this.#held === held) this.#letGo();
    };
    return { mayGo, letGo };
  }

  feelNoMore(touch: Touch, isCancelled = false): void {
    const touched = this.#touched.get(touch.identifier);
    this.#touched.delete(touch.identifier);
    // The list scrolls.
    if (isCancelled) touched?.letGo();
    else if (touched?.mayGo) this.options.gestures.getState().touchPassing(touch);
    const press = this.#times.end(touch);
    if (press && this.#held?.isLifted && isSame(press.start, this.#held.start)) {
      this.#end((held) => held.lift(press.duration));
    }
    this.#releasePage();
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
    const isForeign = isSame(touch, this.#foreign);
    if (isForeign) this.#foreign = null;
    if (this.#held?.finger === null && isSame(touch, this.#held.start)) {
      this.#held.finger = touch.id;
      return;
    }
    if (isForeign || !this.#find(touch)) return;
    this.#end(giveWay);
    // Looked up anew: the key before may have brought another view.
    const cell = this.#find(touch);
    if (!cell) return;
    swipe.actions.markKeyPress();
    info.setState({ pressedCell: cell.cellKey });
    this.#held = { ...hold(cell, touch), finger: touch.id, start: touch };
  }

  #move(touch: NativeTouch): void {
    if (this.#held?.finger === touch.id) this.#held.move?.(touch);
  }

  #lift(touch: NativeTouch): void {
    const start = this.#down.get(touch.id);
    if (start && !this.#times.find(start)) this.#unfelt = start;
    this.#down.delete(touch.id);
    const held = this.#held;
    if (held?.finger === touch.id) {
      held.move?.(touch);
      const press = this.#times.find(held.start);
      if (press && press.duration === undefined && held.isLong?.()) held.isLifted = true;
      else this.#end((held) => held.lift(press?.duration));
    }
    this.#releasePage();
  }

  #cancel(touch: NativeTouch): void {
    this.#down.delete(touch.id);
    if (this.#held?.finger === touch.id) this.#end((held) => held.cancel?.());
    this.#releasePage();
  }

  /** A finger that rests drifts, and would turn the page under the letters of the other. */
  #releasePage(): void {
    if (this.#down.size === 0) this.#lock.release();
  }

  /** The finger that went down there was not meant for the keys. */
  #ignore(point: Point): void {
    const isKnown = [...this.#down.values()].some((start) => isSame(start, point));
    this.#foreign = isKnown ? null : point;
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
  #findOffer(point: Point, cell: InputKeyCell | undefined): Offer | undefined {
    if (this.#isOff() || (cell && cell.key.type !== "composerPanel")) return undefined;
    return [...this.#offers].find(({ current }) => current.isAt(point))?.current;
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
