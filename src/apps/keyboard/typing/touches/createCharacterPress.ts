import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import type { InputKeyCell } from "../keys/buildCells";
import { getInputMethodKeyValue, resolveCompositionKey } from "../keys/InputKey";
import { getDirectionFromTouch, getSwipeDirection } from "../overlays/flickDirections";
import type { KeyOverlay } from "../overlays/KeyOverlay";
import { findMenuItem } from "../overlays/menuLayout";
import type { TypingPage } from "../TypingPage";
import type { KeyPress } from "./KeyPress";

const LONG_PRESS = 300;
/** How far a finger leaves the place where it went down to choose at once. */
const QUICK_SWIPE = 18;

/** Types the key, or what the finger chooses from the overlay that has opened over it. */
export function createCharacterPress(
  page: TypingPage,
  cell: InputKeyCell,
  start: NativeTouch,
): KeyPress {
  const { info } = page;
  const { layout } = cell;
  const key = resolveCompositionKey(cell.key);
  const { method, viewMode, size, getView } = info.getState();
  const { disablePopupInViews, quickSwipeFlickViews } = method.behaviors;
  const view = getView();
  /** The key before may be about to make a capital of this one. */
  const getValue = () => getInputMethodKeyValue(key, info.getState().shiftState);
  const getItems = () => view.longPress?.[getValue()];
  const flicks = "flickPress" in view ? view.flickPress?.[getValue()] : undefined;
  const isQuick = flicks && quickSwipeFlickViews?.includes(viewMode);

  const pressedAt = performance.now();
  let finger = start;
  /** Where the finger was when the menu opened, as long as it has stayed there. */
  let openedAt: NativeTouch | null = null;

  const show = (overlay: KeyOverlay) => info.setState({ overlay });
  const open = () => {
    triggerInputMethodHaptic();
    openedAt = finger;
    const items = getItems();
    // A finger that has moved already sees where it is.
    if (flicks) showChoice({ type: "flick", cell, flicks, choice: "center" });
    else if (items) showChoice({ type: "menu", cell, items, choice: 0 });
  };
  const timer = getItems() || flicks ? setTimeout(open, LONG_PRESS) : undefined;
  if (!disablePopupInViews?.includes(viewMode)) {
    show({ type: "preview", cell, inputKey: key });
  }

  /** Menus lie above: a finger that has moved up looks for what it sees there. */
  const isAt = ({ x, y }: NativeTouch) =>
    Math.abs(finger.x - x) <= layout.width / 2 && y - finger.y <= layout.height / 2;

  /** What the finger has come to; the first item of a menu stays while it only trembles. */
  const choose = (overlay: OpenOverlay): OpenOverlay["choice"] => {
    if (overlay.type === "quickSwipe") return getSwipeDirection(start, finger);
    if (overlay.type === "flick") {
      const direction = getDirectionFromTouch(cell, finger, overlay.choice);
      return overlay.flicks[direction] ? direction : "center";
    }
    if (openedAt && isAt(openedAt)) return 0;
    openedAt = null;
    return findMenuItem(layout, overlay.items.length, size.width, finger.x);
  };

  const showChoice = (overlay: OpenOverlay) =>
    show({ ...overlay, choice: choose(overlay) } as OpenOverlay);

  /** Where a finger has gone that did not wait for the cross. */
  const getSwipe = (): OpenOverlay | null =>
    isQuick && Math.hypot(finger.x - start.x, finger.y - start.y) >= QUICK_SWIPE
      ? { type: "quickSwipe", cell, flicks, choice: getSwipeDirection(start, finger) }
      : null;

  const getOpen = () => {
    const { overlay } = info.getState();
    return isOpen(overlay) ? overlay : null;
  };
  const isLong = () => {
    const open = getOpen();
    return open !== null && open.type !== "quickSwipe";
  };

  return {
    move(touch) {
      finger = touch;
      const open = getOpen();
      if (open) {
        const choice = choose(open);
        if (choice === open.choice) return;
        show({ ...open, choice } as OpenOverlay);
        if (open.type !== "quickSwipe") triggerInputMethodHaptic();
        return;
      }
      const swipe = getSwipe();
      if (!swipe) return;
      clearTimeout(timer);
      show(swipe);
    },
    isLong,
    release(duration = LONG_PRESS) {
      clearTimeout(timer);
      const open = isLong() && duration < LONG_PRESS ? getSwipe() : getOpen();
      if (open) page.typeVariant(chosenFrom(open));
      else page.typeKey(cell.key, pressedAt);
    },
    releaseEarly() {
      clearTimeout(timer);
      const open = getOpen();
      // A thumb may rest until its menu opens, but it flicks on purpose.
      if (open?.type === "quickSwipe") page.typeVariant(chosenFrom(open));
      else page.typeKey(cell.key, pressedAt);
    },
    cancel: () => clearTimeout(timer),
  };
}

type OpenOverlay = Exclude<KeyOverlay, { type: "preview" }>;

const isOpen = (overlay: KeyOverlay | null): overlay is OpenOverlay =>
  overlay !== null && overlay.type !== "preview";

const chosenFrom = (overlay: OpenOverlay): KeyDefinition =>
  overlay.type === "menu"
    ? (overlay.items[overlay.choice] as KeyDefinition)
    : (overlay.flicks[overlay.choice] ?? overlay.flicks.center);
