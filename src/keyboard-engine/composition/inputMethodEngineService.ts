import type { KeyboardAppEntry } from "../../foundation/native/stored/KeyboardSettings";
import { getInputMethodByView } from "../../input-methods/inputMethods";
import { keyboardInputService } from "../host/keyboardInputService";

/**
 * What the keys of a typing page do to the text. Without a composition engine
 * each operation is one call to the host, made at once. A host that refuses it
 * has no field to write into. A key's operation is part of an edit of the
 * host's field, which whoever has the touch opens.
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
    await ignoreRefusal(keyboardInputService.insertText(character));
  }

  async processBackspace(): Promise<void> {
    await ignoreRefusal(keyboardInputService.deleteBackward(1));
  }

  async processSpace(): Promise<void> {
    await ignoreRefusal(keyboardInputService.insertText(" "));
  }

  async processReturn(): Promise<void> {
    await ignoreRefusal(keyboardInputService.performReturnAction());
  }

  // Nothing is composed without an engine, and so there is nothing to end or to change.

  async processEscape(): Promise<void> {}

  async confirmComposition(): Promise<void> {}

  async processKeyCode(_code: number): Promise<void> {}

  async setInput(_input: string): Promise<void> {}

  /** Writes beside whatever is being composed. */
  async commitText(text: string): Promise<void> {
    await ignoreRefusal(keyboardInputService.insertText(text));
  }
}

const ignoreRefusal = (change: Promise<void>) => change.catch(() => {});

export const inputMethodEngineService = new InputMethodEngineService();
