import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import type { KeyPressHandler } from "../KeyPressHandler";
import type { InputKeyCell } from "../keys/buildCells";
import { getInputMethodKeyValue, resolveCompositionKey } from "../keys/InputKey";
import { getDirectionFromTouch, getSwipeDirection } from "../overlays/flickDirections";
import type { KeyOverlay } from "../overlays/KeyOverlay";
import { findMenuItemIndex } from "../overlays/menuLayout";
import type { KeyPress } from "./KeyPress";

const LONG_PRESS_DELAY_MS = 300;
/** How far a finger leaves the place where it went down to choose at once. */
const MIN_QUICK_SWIPE_DISTANCE = 18;

/** Types the key, or what the finger chooses from the overlay that has opened over it. */
export function createCharacterPress(
  keyPressHandler: KeyPressHandler,
  cell: InputKeyCell,
  startTouch: NativeTouch,
): KeyPress {
  const { infoStore } = keyPressHandler;
  const { layout } = cell;
  const key = resolveCompositionKey(cell.key);
  const { method, viewMode, gridSize, getLayoutView } = infoStore.getState();
  const { disablePopupInViews, quickSwipeFlickViews } = method.behaviors;
  const layoutView = getLayoutView();
  /** The key before may be about to make a capital of this one. */
  const getKeyValue = () => getInputMethodKeyValue(key, infoStore.getState().shiftState);
  const getMenuItems = () => layoutView.longPress?.[getKeyValue()];
  const flicks = "flickPress" in layoutView ? layoutView.flickPress?.[getKeyValue()] : undefined;
  const hasQuickSwipe = flicks && quickSwipeFlickViews?.includes(viewMode);

  const pressedAt = performance.now();
  let currentTouch = startTouch;
  /** Where the finger was when the menu opened, as long as it has stayed there. */
  let touchAtMenuOpening: NativeTouch | null = null;

  const showOverlay = (overlay: KeyOverlay) => infoStore.setState({ overlay });
  const openChoiceOverlay = () => {
    triggerInputMethodHaptic();
    touchAtMenuOpening = currentTouch;
    const items = getMenuItems();
    // A finger that has moved already sees where it is.
    if (flicks) showChoiceOverlay({ type: "flick", cell, flicks, choice: "center" });
    else if (items) showChoiceOverlay({ type: "menu", cell, items, choice: 0 });
  };
  const longPressTimer =
    getMenuItems() || flicks ? setTimeout(openChoiceOverlay, LONG_PRESS_DELAY_MS) : undefined;
  if (!disablePopupInViews?.includes(viewMode)) {
    showOverlay({ type: "preview", cell, inputKey: key });
  }

  /** Menus lie above: a finger that has moved up looks for what it sees there. */
  const isFingerStillAt = ({ x, y }: NativeTouch) =>
    Math.abs(currentTouch.x - x) <= layout.width / 2 && y - currentTouch.y <= layout.height / 2;

  /** What the finger has come to; the first item of a menu stays while it only trembles. */
  const findChoice = (overlay: ChoiceOverlay): ChoiceOverlay["choice"] => {
    if (overlay.type === "quickSwipe") return getSwipeDirection(startTouch, currentTouch);
    if (overlay.type === "flick") {
      const direction = getDirectionFromTouch(cell, currentTouch, overlay.choice);
      return overlay.flicks[direction] ? direction : "center";
    }
    if (touchAtMenuOpening && isFingerStillAt(touchAtMenuOpening)) return 0;
    touchAtMenuOpening = null;
    return findMenuItemIndex(layout, overlay.items.length, gridSize.width, currentTouch.x);
  };

  const showChoiceOverlay = (overlay: ChoiceOverlay) =>
    showOverlay({ ...overlay, choice: findChoice(overlay) } as ChoiceOverlay);

  /** Where a finger has gone that did not wait for the cross. */
  const getQuickSwipeOverlay = (): ChoiceOverlay | null =>
    hasQuickSwipe &&
    Math.hypot(currentTouch.x - startTouch.x, currentTouch.y - startTouch.y) >=
      MIN_QUICK_SWIPE_DISTANCE
      ? { type: "quickSwipe", cell, flicks, choice: getSwipeDirection(startTouch, currentTouch) }
      : null;

  const getChoiceOverlay = () => {
    const { overlay } = infoStore.getState();
    return isChoiceOverlay(overlay) ? overlay : null;
  };
  const isLongPress = () => {
    const choiceOverlay = getChoiceOverlay();
    return choiceOverlay !== null && choiceOverlay.type !== "quickSwipe";
  };

  return {
    move(touch) {
      currentTouch = touch;
      const choiceOverlay = getChoiceOverlay();
      if (choiceOverlay) {
        const choice = findChoice(choiceOverlay);
        if (choice === choiceOverlay.choice) return;
        showOverlay({ ...choiceOverlay, choice } as ChoiceOverlay);
        if (choiceOverlay.type !== "quickSwipe") triggerInputMethodHaptic();
        return;
      }
      const quickSwipeOverlay = getQuickSwipeOverlay();
      if (!quickSwipeOverlay) return;
      clearTimeout(longPressTimer);
      showOverlay(quickSwipeOverlay);
    },
    isLongPress,
    release(durationMs = LONG_PRESS_DELAY_MS) {
      clearTimeout(longPressTimer);
      const choiceOverlay =
        isLongPress() && durationMs < LONG_PRESS_DELAY_MS
          ? getQuickSwipeOverlay()
          : getChoiceOverlay();
      if (choiceOverlay) keyPressHandler.typeVariant(getChosenVariant(choiceOverlay));
      else keyPressHandler.typeKey(cell.key, pressedAt);
    },
    releaseEarly() {
      clearTimeout(longPressTimer);
      const choiceOverlay = getChoiceOverlay();
      // A thumb may rest until its menu opens, but it flicks on purpose.
      if (choiceOverlay?.type === "quickSwipe")
        keyPressHandler.typeVariant(getChosenVariant(choiceOverlay));
      else keyPressHandler.typeKey(cell.key, pressedAt);
    },
    cancel: () => clearTimeout(longPressTimer),
  };
}

type ChoiceOverlay = Exclude<KeyOverlay, { type: "preview" }>;

const isChoiceOverlay = (overlay: KeyOverlay | null): overlay is ChoiceOverlay =>
  overlay !== null && overlay.type !== "preview";

const getChosenVariant = (overlay: ChoiceOverlay): KeyDefinition =>
  overlay.type === "menu"
    ? (overlay.items[overlay.choice] as KeyDefinition)
    : (overlay.flicks[overlay.choice] ?? overlay.flicks.center);
