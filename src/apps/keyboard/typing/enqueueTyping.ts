import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";

/** What one touch does to the text, once the touches before it are done. */
export function enqueueTyping(performEdit: () => Promise<unknown>): void {
  fireAndForget(keyboardInputService.typeInFocusedField(performEdit));
}
