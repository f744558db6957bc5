import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";

/**
 * Queues an edit behind those of earlier touches. It is skipped if the user has switched to another
 * field by then.
 */
export function enqueueTyping(performEdit: () => Promise<unknown>): void {
  fireAndForget(keyboardInputService.typeInFocusedField(performEdit));
}
