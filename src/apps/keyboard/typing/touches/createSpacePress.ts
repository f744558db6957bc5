import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";
import type { InputMethodBehaviors } from "../../../../input-methods/InputMethod";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import type { InputKey } from "../keys/InputKey";
import type { TypingPage } from "../TypingPage";
import { createCaretMover } from "./createCaretMover";
import type { KeyPress } from "./KeyPress";

const HOLD_DELAY = 300;

/** Types a blank; held, the whole keyboard moves the caret under the finger. */
export function createSpacePress(page: TypingPage, key: InputKey, start: NativeTouch): KeyPress {
  const { info } = page;
  let finger = start;
  let caret: ReturnType<typeof createCaretMover> | undefined;

  const timer = setTimeout(() => {
    if (isComposingInField(info.getState().method.behaviors)) return;
    caret = createCaretMover();
    triggerInputMethodHaptic();
    info.setState({ isCursorMoving: true });
  }, HOLD_DELAY);
  const end = () => {
    clearTimeout(timer);
    if (!caret) return;
    caret.stop();
    info.setState({ isCursorMoving: false });
  };

  return {
    move(touch) {
      caret?.move(touch.x - finger.x, touch.y - finger.y);
      finger = touch;
    },
    isLong: () => caret !== undefined,
    release(duration = HOLD_DELAY) {
      end();
      if (!caret || duration < HOLD_DELAY) page.typeKey(key);
    },
    cancel: end,
  };
}

/** The host's composing text would stay behind the caret. */
function isComposingInField({
  showCompositionInline,
  useMarkedTextForComposition,
}: InputMethodBehaviors) {
  const { isComposing, composition } = useInputMethodEngineState.getState();
  const isMarked = showCompositionInline && useMarkedTextForComposition;
  return isMarked && isComposing && composition.preedit !== "";
}
