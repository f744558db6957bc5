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
   * The smallest unused number, starting at 0. react-native-web reduces numbers above 20, so they
   * would no longer be unique.
   */
  id: number;
  target: EventTarget;
  x: number;
  y: number;
  /** Timestamp of the finger's last event. */
  lastEventTime: number;
}

const fingers = new Map<number, Finger>();
/**
 * The view under the first finger. As on Android, it also receives the events of additional fingers
 * until all fingers are lifted.
 */
let touchedView: EventTarget;

/** Whether a view prevents its parent scroll views from taking over the touch. */
let isScrollBlocked = false;
// The patched `PanResponder` calls this function (see `LIBRARY_PATCHES` in `build.ts`).
Object.assign(globalThis, {
  setScrollBlocked(isBlocked: boolean) {
    isScrollBlocked = isBlocked;
    return isBlocked;
  },
});

const isKeyboardFrame = document.documentElement.dataset.app === "keyboard";
/**
 * Touch events for the keyboard's views. They are dispatched after the keyboard has received the
 * raw touches.
 */
const pendingTouchDispatches: (() => void)[] = [];

/**
 * Converts the browser's pointer events, including those of a mouse, to touch events for the app's
 * views. Stops the browser's own touch events.
 *
 * As on Android, the keyboard also receives raw touches. Its views get their touch events only
 * after that. Otherwise, a tap on a view could overtake letters that were typed before it, because
 * a busy browser handles pointer events before messages.
 */
export function startTouchEmulation(): void {
  for (const type of Object.keys(TOUCH_EVENTS) as PointerEventType[]) {
    window.addEventListener(type, (event) => handlePointerEvent(type, event), true);
  }
  for (const { nativeEvent, viewEvent } of Object.values(TOUCH_EVENTS)) {
    DeviceEventEmitter.addListener(nativeEvent, () =>
      queueMicrotask(() => pendingTouchDispatches.shift()?.()),
    );
    const isEnd = viewEvent === "touchend";
    const isMove = viewEvent === "touchmove";
    window.addEventListener(
      viewEvent,
      (event) => {
        if (!event.isTrusted) return;
        event.stopImmediatePropagation();
        // Prevent the click after a touch. The keyboard needs no clicks, and a click would delay
        // the insertion of the typed letter until the next frame. After a movement, the browser
        // sends no click, and the event is not cancelable.
        if (isEnd && event.cancelable && (isKeyboardFrame || !needsClick(event as TouchEvent))) {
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
 * Returns whether an element needs the browser's click after a touch. Text fields need it to get
 * the focus, and the video needs it to return from picture-in-picture.
 *
 * All other views have already handled the touch. The click could hit an element that the touch has
 * just opened, even outside the app.
 */
function needsClick({ target, changedTouches: [touch] }: TouchEvent): boolean {
  const topElement = touch && document.elementFromPoint(touch.clientX, touch.clientY);
  return target === topElement && (target as Element).matches("input, textarea, video");
}

/**
 * Cancels all touches, as Android does when it closes the keyboard. Ignores later events of these
 * fingers.
 */
export function cancelTouches(): void {
  for (const [pointerId, finger] of [...fingers]) emitTouch("pointercancel", pointerId, finger);
  // Dispatch the events immediately, because the keyboard may be closed before it receives the raw
  // touches.
  for (const dispatchTouch of pendingTouchDispatches.splice(0)) dispatchTouch();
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
    // A touch always stays with the element where it began. A mouse needs pointer capture for the
    // same behavior.
    if (event.pointerType === "mouse") target.setPointerCapture(event.pointerId);
    addRemovalListeners(target);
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

const viewsWithRemovalListeners = new WeakSet<Element>();

/**
 * Continues to handle a touch after its element has been removed. The browser then sends the events
 * only to that element, and not to the window.
 */
function addRemovalListeners(view: Element): void {
  if (viewsWithRemovalListeners.has(view)) return;
  viewsWithRemovalListeners.add(view);
  for (const type of ["pointermove", "pointerup", "pointercancel"] as const) {
    view.addEventListener(type, (event) => {
      if (!view.isConnected) handlePointerEvent(type, event as PointerEvent);
    });
  }
  // Prevent a click on the element that is under the finger after the removal.
  view.addEventListener("touchend", (event) => {
    if (!view.isConnected && event.cancelable) event.preventDefault();
  });
}

function emitTouch(type: PointerEventType, pointerId: number, finger: Finger): void {
  if (type === "pointerup" || type === "pointercancel") fingers.delete(pointerId);
  const { nativeEvent, viewEvent } = TOUCH_EVENTS[type];
  const event = createTouchEvent(viewEvent, finger);
  const dispatchTouch = () => finger.target.dispatchEvent(event);
  if (!isKeyboardFrame) {
    dispatchTouch();
    return;
  }
  pendingTouchDispatches.push(dispatchTouch);
  frameConnection?.sendTouch(nativeEvent, [{ id: finger.id, x: finger.x, y: finger.y }]);
}

function createTouchEvent(type: string, finger: Finger): Event {
  const changedTouch = createTouch(finger);
  const touches = [...fingers.values()].map((activeFinger) =>
    activeFinger === finger ? changedTouch : createTouch(activeFinger),
  );
  const event = new Event(type, { bubbles: true, cancelable: true, composed: true });
  // Use the time of the pointer event instead of the time at which this event object was created.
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
