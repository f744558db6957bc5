import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";
import type { InputMethodBehaviors } from "../../../../input-methods/InputMethod";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import type { KeyPressHandler } from "../KeyPressHandler";
import type { InputKey } from "../keys/InputKey";
import { createCaretMover } from "./createCaretMover";
import type { KeyPress } from "./KeyPress";

const HOLD_DELAY_MS = 300;

/**
 * Creates the press of the space bar. A tap types a space. After a long press, the user can move
 * the caret by sliding the finger across the keyboard.
 */
export function createSpacePress(
  keyPressHandler: KeyPressHandler,
  key: InputKey,
  startTouch: NativeTouch,
): KeyPress {
  const { infoStore } = keyPressHandler;
  let previousTouch = startTouch;
  let caretMover: ReturnType<typeof createCaretMover> | undefined;

  const holdTimer = setTimeout(() => {
    if (hasMarkedText(infoStore.getState().method.behaviors)) return;
    caretMover = createCaretMover();
    triggerInputMethodHaptic();
    infoStore.setState({ isCursorMoving: true });
  }, HOLD_DELAY_MS);
  const endHold = () => {
    clearTimeout(holdTimer);
    if (!caretMover) return;
    caretMover.stop();
    infoStore.setState({ isCursorMoving: false });
  };

  return {
    move(touch) {
      caretMover?.move(touch.x - previousTouch.x, touch.y - previousTouch.y);
      previousTouch = touch;
    },
    isLongPress: () => caretMover !== undefined,
    release(durationMs = HOLD_DELAY_MS) {
      endHold();
      if (!caretMover || durationMs < HOLD_DELAY_MS) keyPressHandler.typeKey(key);
    },
    cancel: endHold,
  };
}

/**
 * Whether the field contains composing text that is marked as such. The caret must not leave it, so
 * a long press on the space bar then has the same effect as a tap.
 */
function hasMarkedText({
  showCompositionInline,
  useMarkedTextForComposition,
}: InputMethodBehaviors) {
  const { isComposing, composition } = useInputMethodEngineState.getState();
  const usesMarkedText = showCompositionInline && useMarkedTextForComposition;
  return usesMarkedText && isComposing && composition.preedit !== "";
}
