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
  /**
   * The smallest free number from 0. react-native-web reduces numbers above 20, so they would no
   * longer be unique.
   */
  id: number;
  target: EventTarget;
  x: number;
  y: number;
  /** The timestamp of the finger's last event. */
  lastEventTime: number;
}

const fingers = new Map<number, Finger>();
/**
 * The view under the first finger. As on Android, it also receives the events of further fingers,
 * until all are lifted.
 */
let touchedView: EventTarget;

/** Whether a view prevents the scroll views around it from taking over the touch. */
let isScrollBlocked = false;
// The patched `PanResponder` calls this function (see `LIBRARY_PATCHES` in `build.ts`).
Object.assign(globalThis, {
  setScrollBlocked(isBlocked: boolean) {
    isScrollBlocked = isBlocked;
    return isBlocked;
  },
});

const isKeyboard = document.documentElement.dataset.app === "keyboard";
/**
 * Touch events for the keyboard's views. They wait until the keyboard has received the raw touches.
 */
const pendingDispatches: (() => void)[] = [];

/**
 * Turns the browser's pointer events, also those of a mouse, into touch events for the app's views.
 * The browser's own touch events are stopped.
 *
 * The keyboard also receives the raw touches that Android reports, before its views receive the
 * touch events. These have to wait, because a busy browser handles pointer events before messages.
 * On a device, both are in one queue, so that a tap on a view cannot overtake the letters typed
 * before it.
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
        // Prevent the click after a touch. It would delay all other tasks until the next frame,
        // also the one that inserts the typed letter, and the keyboard needs no clicks. After a
        // movement, the browser sends no click, and the event is not cancelable.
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
 * Returns whether the browser should send a click: text fields need it to get the focus, and the
 * video to return from picture-in-picture.
 *
 * All other views have already handled the touch. The click could hit something that the touch has
 * opened, even outside the app.
 */
function needsClick({ target, changedTouches: [touch] }: TouchEvent): boolean {
  const topElement = touch && document.elementFromPoint(touch.clientX, touch.clientY);
  return target === topElement && (target as Element).matches("input, textarea, video");
}

/**
 * Cancels all touches, as Android does when it closes the keyboard. Later events of these fingers
 * are ignored.
 */
export function cancelTouches(): void {
  for (const [pointerId, finger] of [...fingers]) emitTouch("pointercancel", pointerId, finger);
  // Do not wait for the raw touches, because the keyboard may be closed before it receives them.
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
    // A touch always stays with its first element. For a mouse, this has to be requested.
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

/**
 * Handles the events of an element that was removed during a touch. They reach only the element,
 * and not the window.
 */
function followRemovedView(view: Element): void {
  if (followedViews.has(view)) return;
  followedViews.add(view);
  for (const type of ["pointermove", "pointerup", "pointercancel"] as const) {
    view.addEventListener(type, (event) => {
      if (!view.isConnected) handlePointerEvent(type, event as PointerEvent);
    });
  }
  // Prevents a click on whatever is under the finger after the element was removed.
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
  // Otherwise, the timestamp would be the time at which the event object was created.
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
