import type { KeyboardAppEntry } from "../../foundation/native/stored/KeyboardSettings";
import { getInputMethodByView } from "../../input-methods/inputMethods";
import { keyboardInputService } from "../host/keyboardInputService";

/**
 * What the keys of a typing page do to the text. Without a composition engine
 * each operation is one call to the host, made at once. A host that refuses it
 * has no field to write into.
 */
export class InputMethodEngineService {
  /** The page that came into view; false when this version does not know its input method. */
  async initialize(view: KeyboardAppEntry): Promise<boolean> {
    if (getInputMethodByView(view)) return true;
    const name = view.type === "ime" ? `${view.locale}/${view.input_method}` : view.id;
    console.warn(`[InputMethodEngineService] unknown input method: ${name}`);
    return false;
  }

  async processChar(character: string): Promise<void> {
    await type(() => keyboardInputService.insertText(character));
  }

  async processBackspace(): Promise<void> {
    await type(() => keyboardInputService.deleteBackward(1));
  }

  async processSpace(): Promise<void> {
    await type(() => keyboardInputService.insertText(" "));
  }

  async processReturn(): Promise<void> {
    await type(() => keyboardInputService.performReturnAction());
  }

  /** Writes beside whatever is being composed. */
  async commitText(text: string): Promise<void> {
    await type(() => keyboardInputService.insertText(text));
  }
}

/** What one key does, in its turn. */
const type = (change: () => Promise<void>) =>
  keyboardInputService.edit("typing", change).catch(() => {});

export const inputMethodEngineService = new InputMethodEngineService();
