import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { enqueueTyping } from "../../typing/enqueueTyping";

function insertText(text: string): void {
  enqueueTyping(() => keyboardInputService.insertText(text));
  triggerKeyboardHaptic();
}

/** Types for a control that is no key. */
export const useInsertText = () => insertText;
