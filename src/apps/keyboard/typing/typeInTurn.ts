import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";

/** What one touch does to the text, once the touches before it are done. */
export function typeInTurn(effect: () => Promise<unknown>): void {
  keyboardInputService
    .edit("typing", effect)
    .catch((error) => console.error("dispatchKey error", error));
}
