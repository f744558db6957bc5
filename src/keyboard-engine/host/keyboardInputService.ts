import { onNativeEvent } from "../../foundation/native/events";
import {
  type KeyboardServiceEvents,
  KeyboardServiceModule,
} from "../../foundation/native/KeyboardServiceModule";
import type { KeyboardInputContext } from "../../services/voice/keyboardInputContext";

export type KeyboardInputEventName = keyof KeyboardServiceEvents;
type Handler<Name extends KeyboardInputEventName> = (payload: KeyboardServiceEvents[Name]) => void;

interface Subscription {
  remove(): void;
}

/** For the typing surface alone, whose keys are pressed by raw touches. */
export const KeyboardInputEventEmitter = {
  addListener: <Name extends KeyboardInputEventName>(name: Name, handler: Handler<Name>) =>
    onNativeEvent(name, handler),
};

function bridge() {
  if (!KeyboardServiceModule) throw new Error("Only the keyboard can reach the host's field.");
  return KeyboardServiceModule;
}

/**
 * The keyboard's only way to the field it writes into. Any operation may
 * reject, and the host reports an edit only some time after it.
 */
export class KeyboardInputService {
  readonly #listeners = new Set<Subscription & { name: string; handler: unknown }>();

  async getInputContext(): Promise<KeyboardInputContext> {
    return bridge().getInputContext();
  }

  async getHostAppBundleId(): Promise<string> {
    return (await bridge().getHostAppBundleId()) ?? "";
  }

  async getSelectedText(): Promise<string> {
    return bridge().getSelectedText();
  }

  async getTextBeforeCursor(): Promise<string> {
    return bridge().getTextBeforeCursor();
  }

  async getTextAfterCursor(): Promise<string> {
    return bridge().getTextAfterCursor();
  }

  async getReturnType(): Promise<number> {
    return bridge().getReturnType();
  }

  async hasInputText(): Promise<boolean> {
    return bridge().hasInputText();
  }

  async hasDarkColorScheme(): Promise<boolean> {
    return bridge().hasDarkColorScheme();
  }

  /** Replaces the composing text or the selection, else inserts at the caret. */
  async insertText(text: string): Promise<void> {
    await bridge().insertText(text);
  }

  /** Presses backspace so many times. */
  async deleteBackward(count: number): Promise<void> {
    await bridge().deleteBackward(count);
  }

  /** Moves the caret by so many UTF-16 units, toward the start when negative. */
  async adjustTextPosition(offset: number): Promise<void> {
    await bridge().adjustTextPosition(offset);
  }

  async setMarkedText(text: string, caret: number, selected: number): Promise<void> {
    await bridge().setMarkedText(text, caret, selected);
  }

  async unmarkText(): Promise<void> {
    await bridge().unmarkText();
  }

  async performReturnAction(): Promise<void> {
    await bridge().performReturnAction();
  }

  async openURL(address: string): Promise<void> {
    await bridge().openURL(address);
  }

  async isMainAppSuspended(): Promise<boolean> {
    return bridge().isMainAppSuspended();
  }

  async setNeedReinitialization(): Promise<void> {
    await bridge().setNeedReinitialization();
  }

  /** The phone has a control of its own for that. */
  async needsInputModeSwitchKey(): Promise<boolean> {
    return false;
  }

  addListener<Name extends KeyboardInputEventName>(
    name: Name,
    handler: Handler<Name>,
  ): Subscription {
    const native = onNativeEvent(name, handler);
    const listener = {
      name,
      handler,
      remove: () => {
        native.remove();
        this.#listeners.delete(listener);
      },
    };
    this.#listeners.add(listener);
    return listener;
  }

  removeListener<Name extends KeyboardInputEventName>(name: Name, handler: Handler<Name>): void {
    for (const listener of this.#listeners) {
      if (listener.name === name && listener.handler === handler) listener.remove();
    }
  }
}

export const keyboardInputService = new KeyboardInputService();
