import { frameConnection } from "./bridge";
import { DeviceEventEmitter } from "./system";

const TOUCH_EVENTS = {
  pointerdown: { nativeEvent: "onNativeTouchStart", viewEvent: "touchstart" },
  pointermove: { nativeEvent: "onNativeTouchMove", viewEvent: "touchmove" },
  pointerup: { nativeEvent: "onNativeTouchEnd", viewEvent: "touchend" },
  pointercancel: { nativeEvent: "onNativeTouchCancel", viewEvent: "touchcancel" },
} as const;
type PointerEventType = keyof typeof TOUCH_EVENTS;

interface Finger {
  /** Small numbers from 0: react-native-web folds larger ones. */
  id: number;
  target: EventTarget;
  x: number;
  y: number;
  /** Of its last event. */
  lastEventTime: number;
}

const fingers = new Map<number, Finger>();
/** The view under the first finger: until all have lifted, a phone tells it of the others, too. */
let touchedView: EventTarget;

/** Whether a view keeps the finger from whatever scrolls around it. */
let isScrollBlocked = false;
// The library's changed line tells here what a phone is told.
Object.assign(globalThis, {
  setScrollBlocked(isBlocked: boolean) {
    isScrollBlocked = isBlocked;
    return isBlocked;
  },
});

const isKeyboard = document.documentElement.dataset.app === "keyboard";
/** What the keyboard's views feel once the raw touches have been told. */
const pendingDispatches: (() => void)[] = [];

/**
 * Makes fingers out of the browser's pointer events, for the mouse too: first
 * the raw touches that the phone reports, then one touch event per finger for
 * the views. The browser's own touch events never reach them.
 *
 * A busy browser prefers pointers to messages. On a device both wait in one row,
 * and no tap on a view overtakes the letters before it.
 */
export function startTouchEmulation(): void {
  for (const type of Object.keys(TOUCH_EVENTS) as PointerEventType[]) {
    window.addEventListener(type, (event) => handlePointerEvent(type, event), true);
  }
  for (const { nativeEvent, viewEvent } of Object.values(TOUCH_EVENTS)) {
    DeviceEventEmitter.addListener(nativeEvent, () =>
      queueMicrotask(() => pendingDispatches.shift()?.()),
    );
    const isEnd = viewEvent === "touchend";
    const isMove = viewEvent === "touchmove";
    window.addEventListener(
      viewEvent,
      (event) => {
        if (!event.isTrusted) return;
        event.stopImmediatePropagation();
        // The click after a release would hold back every other task until the next
        // picture, and with it the letter. Nothing on the keyboard needs one. None
        // follows a finger that has moved, and then the browser forbids this.
        if (isEnd && event.cancelable && (isKeyboard || !needsClick(event as TouchEvent))) {
          event.preventDefault();
        }
        if (isMove && event.cancelable && isScrollBlocked) event.preventDefault();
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
  const topElement = touch && document.elementFromPoint(touch.clientX, touch.clientY);
  return target === topElement && (target as Element).matches("input, textarea, video");
}

/** The system takes the fingers away; what they still do counts for nothing. */
export function cancelTouches(): void {
  for (const [pointerId, finger] of [...fingers]) emitTouch("pointercancel", pointerId, finger);
  // The keyboard may be gone when it hears of them.
  for (const dispatchTouch of pendingDispatches.splice(0)) dispatchTouch();
}

function handlePointerEvent(type: PointerEventType, event: PointerEvent): void {
  if (type === "pointerdown") {
    if (event.pointerType === "mouse" && event.button !== 0) return;
    if (fingers.size === 0) isScrollBlocked = false;
    const usedIds = new Set([...fingers.values()].map((finger) => finger.id));
    let id = 0;
    while (usedIds.has(id)) id++;
    const target = event.target as Element;
    const { clientX: x, clientY: y, timeStamp: lastEventTime } = event;
    if (fingers.size === 0) touchedView = target;
    fingers.set(event.pointerId, { id, target: touchedView, x, y, lastEventTime });
    // A finger belongs to its first view by itself; a mouse has to be told so.
    if (event.pointerType === "mouse") target.setPointerCapture(event.pointerId);
    followRemovedView(target);
  }
  const finger = fingers.get(event.pointerId);
  if (!finger) return;
  finger.lastEventTime = event.timeStamp;
  if (type !== "pointercancel") {
    if (type === "pointermove" && finger.x === event.clientX && finger.y === event.clientY) return;
    finger.x = event.clientX;
    finger.y = event.clientY;
  }
  emitTouch(type, event.pointerId, finger);
}

const followedViews = new WeakSet<Element>();

/** Events for a view that has been removed reach only the view itself. */
function followRemovedView(view: Element): void {
  if (followedViews.has(view)) return;
  followedViews.add(view);
  for (const type of ["pointermove", "pointerup", "pointercancel"] as const) {
    view.addEventListener(type, (event) => {
      if (!view.isConnected) handlePointerEvent(type, event as PointerEvent);
    });
  }
  // Or the browser would click whatever has come to light under the finger.
  view.addEventListener("touchend", (event) => {
    if (!view.isConnected && event.cancelable) event.preventDefault();
  });
}

function emitTouch(type: PointerEventType, pointerId: number, finger: Finger): void {
  if (type === "pointerup" || type === "pointercancel") fingers.delete(pointerId);
  const { nativeEvent, viewEvent } = TOUCH_EVENTS[type];
  const event = createTouchEvent(viewEvent, finger);
  const dispatchTouch = () => finger.target.dispatchEvent(event);
  if (!isKeyboard) {
    dispatchTouch();
    return;
  }
  pendingDispatches.push(dispatchTouch);
  frameConnection?.sendTouch(nativeEvent, [{ id: finger.id, x: finger.x, y: finger.y }]);
}

function createTouchEvent(type: string, finger: Finger): Event {
  const changedTouch = createTouch(finger);
  const touches = [...fingers.values()].map((activeFinger) =>
    activeFinger === finger ? changedTouch : createTouch(activeFinger),
  );
  const event = new Event(type, { bubbles: true, cancelable: true, composed: true });
  // Its own says when it was made.
  Object.defineProperty(event, "timeStamp", { value: finger.lastEventTime });
  return Object.assign(event, {
    touches,
    changedTouches: [changedTouch],
    targetTouches: touches.filter((touch) => touch.target === finger.target),
    identifier: finger.id,
    pageX: finger.x,
    pageY: finger.y,
    timestamp: finger.lastEventTime,
    altKey: false,
  });
}

function createTouch({ id, target, x, y }: Finger) {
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
