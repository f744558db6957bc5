import { runBeside } from "../../../foundation/tasks/runBeside";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";

/** What one touch does to the text, once the touches before it are done. */
export function typeInTurn(effect: () => Promise<unknown>): void {
  runBeside(keyboardInputService.type(effect));
}
