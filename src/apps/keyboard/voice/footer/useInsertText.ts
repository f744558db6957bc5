import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";

function insertText(text: string): void {
  keyboardInputService
    .edit("typing", () => keyboardInputService.insertText(text))
    .catch((error) => console.warn("Failed to insert text", error));
  triggerKeyboardHaptic();
}

/** Types for a control that is no key. */
export const useInsertText = () => insertText;
