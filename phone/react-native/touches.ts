import { frame } from "./bridge";
import { DeviceEventEmitter } from "./system";

const KINDS = {
  pointerdown: { native: "onNativeTouchStart", view: "touchstart" },
  pointermove: { native: "onNativeTouchMove", view: "touchmove" },
  pointerup: { native: "onNativeTouchEnd", view: "touchend" },
  pointercancel: { native: "onNativeTouchCancel", view: "touchcancel" },
} as const;
type Kind = keyof typeof KINDS;

interface Finger {
  /** Small numbers from 0: react-native-web folds larger ones. */
  id: number;
  target: EventTarget;
  x: number;
  y: number;
  /** Of its last event. */
  time: number;
}

const fingers = new Map<number, Finger>();
/** The view under the first finger: until all have lifted, a phone tells it of the others, too. */
let touched: EventTarget;

/** Whether a view keeps the finger from whatever scrolls around it. */
let isHeld = false;
// The library's changed line tells here what a phone is told.
Object.assign(globalThis, {
  holdFinger(holds: boolean) {
    isHeld = holds;
    return holds;
  },
});

const isKeyboard = document.documentElement.dataset.app === "keyboard";
/** What the keyboard's views feel once the raw touches have been told. */
const coming: (() => void)[] = [];

/**
 * Makes fingers out of the browser's pointer events, for the mouse too: first
 * the raw touches that the phone reports, then one touch event per finger for
 * the views. The browser's own touch events never reach them.
 *
 * A busy browser prefers pointers to messages. On a device both wait in one row,
 * and no tap on a view overtakes the letters before it.
 */
export function startTouches(): void {
  for (const kind of Object.keys(KINDS) as Kind[]) {
    window.addEventListener(kind, (event) => pointer(kind, event), true);
  }
  for (const { native, view } of Object.values(KINDS)) {
    DeviceEventEmitter.addListener(native, () => queueMicrotask(() => coming.shift()?.()));
    const isEnd = view === "touchend";
    const isMove = view === "touchmove";
    window.addEventListener(
      view,
      (event) => {
        if (!event.isTrusted) return;
        event.stopImmediatePropagation();
        // The click after a release would hold back every other task until the next
        // picture, and with it the letter. Nothing on the keyboard needs one. None
        // follows a finger that has moved, and then the browser forbids this.
        if (isEnd && event.cancelable && (isKeyboard || !needsClick(event as TouchEvent))) {
          event.preventDefault();
        }
        if (isMove && event.cancelable && isHeld) event.preventDefault();
      },
      { capture: true, passive: !isEnd && !isMove },
    );
  }
  window.addEventListener("contextmenu", (event) => event.preventDefault(), true);
}

/**
 * Fields do, to be written in, and the small window. Views have heard of the press
 * already, and what it has opened, also outside of the app, would be clicked instead.
 */
function needsClick({ target, changedTouches: [touch] }: TouchEvent): boolean {
  const top = touch && document.elementFromPoint(touch.clientX, touch.clientY);
  return target === top && (target as Element).matches("input, textarea, video");
}

/** The system takes the fingers away; what they still do counts for nothing. */
export function cancelTouches(): void {
  for (const [pointerId, finger] of [...fingers]) tell("pointercancel", pointerId, finger);
  // The keyboard may be gone when it hears of them.
  for (const feel of coming.splice(0)) feel();
}

function pointer(kind: Kind, event: PointerEvent): void {
  if (kind === "pointerdown") {
    if (event.pointerType === "mouse" && event.button !== 0) return;
    if (fingers.size === 0) isHeld = false;
    const used = new Set([...fingers.values()].map((finger) => finger.id));
    let id = 0;
    while (used.has(id)) id++;
    const target = event.target as Element;
    const { clientX: x, clientY: y, timeStamp: time } = event;
    if (fingers.size === 0) touched = target;
    fingers.set(event.pointerId, { id, target: touched, x, y, time });
    // A finger belongs to its first view by itself; a mouse has to be told so.
    if (event.pointerType === "mouse") target.setPointerCapture(event.pointerId);
    followRemoved(target);
  }
  const finger = fingers.get(event.pointerId);
  if (!finger) return;
  finger.time = event.timeStamp;
  if (kind !== "pointercancel") {
    if (kind === "pointermove" && finger.x === event.clientX && finger.y === event.clientY) return;
    finger.x = event.clientX;
    finger.y = event.clientY;
  }
  tell(kind, event.pointerId, finger);
}

const followed = new WeakSet<Element>();

/** Events for a view that has been removed reach only the view itself. */
function followRemoved(view: Element): void {
  if (followed.has(view)) return;
  followed.add(view);
  for (const kind of ["pointermove", "pointerup", "pointercancel"] as const) {
    view.addEventListener(kind, (event) => {
      if (!view.isConnected) pointer(kind, event as PointerEvent);
    });
  }
  // Or the browser would click whatever has come to light under the finger.
  view.addEventListener("touchend", (event) => {
    if (!view.isConnected && event.cancelable) event.preventDefault();
  });
}

function tell(kind: Kind, pointerId: number, finger: Finger): void {
  if (kind === "pointerup" || kind === "pointercancel") fingers.delete(pointerId);
  const { native, view } = KINDS[kind];
  const event = touchEvent(view, finger);
  const feel = () => finger.target.dispatchEvent(event);
  if (!isKeyboard) {
    feel();
    return;
  }
  coming.push(feel);
  frame?.touch(native, [{ id: finger.id, x: finger.x, y: finger.y }]);
}

function touchEvent(type: string, finger: Finger): Event {
  const changed = touchOf(finger);
  const touches = [...fingers.values()].map((each) => (each === finger ? changed : touchOf(each)));
  const event = new Event(type, { bubbles: true, cancelable: true, composed: true });
  // Its own says when it was made.
  Object.defineProperty(event, "timeStamp", { value: finger.time });
  return Object.assign(event, {
    touches,
    changedTouches: [changed],
    targetTouches: touches.filter((touch) => touch.target === finger.target),
    identifier: finger.id,
    pageX: finger.x,
    pageY: finger.y,
    timestamp: finger.time,
    altKey: false,
  });
}

function touchOf({ id, target, x, y }: Finger) {
  return {
    identifier: id,
    target,
    pageX: x,
    pageY: y,
    clientX: x,
    clientY: y,
    screenX: x,
    screenY: y,
    force: 1,
  };
}
