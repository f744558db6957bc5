import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import type { KeyPressHandler } from "../KeyPressHandler";
import type { InputKeyCell } from "../keys/buildKeyCells";
import { getInputMethodKeyValue, resolveCompositionKey } from "../keys/InputKey";
import { getDirectionFromTouch, getSwipeDirection } from "../overlays/flickDirections";
import type { KeyOverlay } from "../overlays/KeyOverlay";
import { findMenuItemIndex } from "../overlays/menuLayout";
import type { KeyPress } from "./KeyPress";

const LONG_PRESS_DELAY_MS = 300;
/**
 * Minimum distance of a quick swipe in points. The finger must move this far before a long press
 * opens the flick cross.
 */
const MIN_QUICK_SWIPE_DISTANCE = 18;

/**
 * Creates the press of a character key. It types the key's character, or the one that the user
 * selects with a long press or a quick swipe.
 */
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
  /** Reads the shift state on each call, because it may change while the key is pressed. */
  const getKeyValue = () => getInputMethodKeyValue(key, infoStore.getState().shiftState);
  const getMenuItems = () => layoutView.longPress?.[getKeyValue()];
  const flicks = "flickPress" in layoutView ? layoutView.flickPress?.[getKeyValue()] : undefined;
  const hasQuickSwipe = flicks && quickSwipeFlickViews?.includes(viewMode);

  const pressedAt = performance.now();
  let currentTouch = startTouch;
  /**
   * Position of the finger when the menu opened. Null before that, and after the finger has moved
   * away from this position.
   */
  let touchAtMenuOpening: NativeTouch | null = null;

  const showOverlay = (overlay: KeyOverlay) => infoStore.setState({ overlay });
  const openChoiceOverlay = () => {
    triggerInputMethodHaptic();
    touchAtMenuOpening = currentTouch;
    const items = getMenuItems();
    // `choice` is only an initial value. `showChoiceOverlay` replaces it with the item under the
    // finger, which may already have moved.
    if (flicks) showChoiceOverlay({ type: "flick", cell, flicks, choice: "center" });
    else if (items) showChoiceOverlay({ type: "menu", cell, items, choice: 0 });
  };
  const longPressTimer =
    getMenuItems() || flicks ? setTimeout(openChoiceOverlay, LONG_PRESS_DELAY_MS) : undefined;
  if (!disablePopupInViews?.includes(viewMode)) {
    showOverlay({ type: "preview", cell, inputKey: key });
  }

  /**
   * Whether the finger is still close to this position. Downward movement doesn't count, because
   * menus are above the key.
   */
  const isFingerStillAt = ({ x, y }: NativeTouch) =>
    Math.abs(currentTouch.x - x) <= layout.width / 2 && y - currentTouch.y <= layout.height / 2;

  /**
   * Returns the item that the finger is selecting. In a menu, the first item remains selected until
   * the finger has clearly moved.
   */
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

  /** Returns the popup for a quick swipe, or null if the finger hasn't made a quick swipe. */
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
      // Ignore the selection in a long-press menu or flick cross, because it may have opened only
      // because the thumb was resting on the key. A quick swipe is always intentional.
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
