import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { enqueueTyping } from "../../typing/enqueueTyping";

function insertText(text: string): void {
  enqueueTyping(() => keyboardInputService.insertText(text));
  triggerKeyboardHaptic();
}

/**
 * Returns a function that inserts text into the field. Use it for buttons outside the typing pages.
 */
export const useInsertText = () => insertText;
