import type { HostInputContext } from "../../foundation/native/KeyboardServiceModule";
import { keyboardInputService } from "../host/keyboardInputService";

/** Every host shows at least so much of its text. */
const SHORTEST_WINDOW = 8;

/**
 * What is being composed, or was chosen last, stands before the caret. A tap
 * elsewhere or the host itself may part the two.
 */
export class OwnText {
  #text = "";
  #latest: HostInputContext | null = null;

  /** "" while there is nothing to watch over. */
  expect(text: string): void {
    this.#text = text;
  }

  /** Whether the host has parted them, once it has told of all the keyboard's own changes. */
  async isParted(context: HostInputContext): Promise<boolean> {
    this.#latest = context;
    const isToldAll = await keyboardInputService.reported();
    if (!isToldAll || context !== this.#latest || this.#text === "") return false;
    // Some hosts write capitals of their own.
    const end = this.#text.slice(-SHORTEST_WINDOW).toLowerCase();
    const { textBeforeCursor, selectedText } = context;
    return selectedText !== "" || !textBeforeCursor.toLowerCase().endsWith(end);
  }
}
