import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";

/**
 * Queues the edit that a touch causes. It runs after the edits of earlier touches, and not at all
 * if another field has received the focus by then.
 */
export function enqueueTyping(performEdit: () => Promise<unknown>): void {
  fireAndForget(keyboardInputService.typeInFocusedField(performEdit));
}
