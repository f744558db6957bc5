import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { typeInTurn } from "../../typing/typeInTurn";

function insertText(text: string): void {
  typeInTurn(() => keyboardInputService.insertText(text));
  triggerKeyboardHaptic();
}

/** Types for a control that is no key. */
export const useInsertText = () => insertText;
