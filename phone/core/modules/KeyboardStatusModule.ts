import type { KeyboardStatusModuleSpec } from "../../../src/foundation/native/KeyboardStatusModule";
import { KEYBOARD_ID } from "../../contract";
import type { Phone } from "../Phone";

/** ID of the phone's preinstalled keyboard. */
const PLAIN_KEYBOARD_ID = "com.example.keyboard";

const KEYBOARD_NAMES = new Map([
  [KEYBOARD_ID, "Talvoran"],
  [PLAIN_KEYBOARD_ID, "Plain keyboard"],
]);

/** Reports whether Talvoran's keyboard is enabled and active, and switches between keyboards. */
export class KeyboardStatusModule implements KeyboardStatusModuleSpec {
  constructor(private readonly phone: Phone) {}

  async getKeyboardStatus() {
    const enabled = this.phone.settings.current.keyboardEnabled;
    return { enabled, active: this.#activeKeyboardId === KEYBOARD_ID, fullAccessEnabled: enabled };
  }

  async isKeyboardEnabled() {
    return (await this.getKeyboardStatus()).enabled;
  }

  async isFullAccessEnabled() {
    return (await this.getKeyboardStatus()).fullAccessEnabled;
  }

  async isKeyboardActive() {
    return (await this.getKeyboardStatus()).active;
  }

  async getActiveKeyboardId() {
    return this.#activeKeyboardId;
  }

  /**
   * Switches to another keyboard. As on Android, this works only while Talvoran's keyboard is
   * active.
   */
  async switchKeyboard(id: string) {
    if (this.#activeKeyboardId === KEYBOARD_ID) this.#activateKeyboard(id);
  }

  async switchNextKeyboard() {
    const nextId = this.#enabledKeyboardIds.find((id) => id !== this.#activeKeyboardId);
    if (nextId) await this.switchKeyboard(nextId);
  }

  async showKeyboardSwitcher() {
    const choices = this.#enabledKeyboardIds.map((id) => KEYBOARD_NAMES.get(id) ?? id);
    // Don't wait for the user's choice. The call resolves as soon as the list is open.
    this.phone.prompts.show({ title: "Choose a keyboard", choices }).then((choice) => {
      const id = this.#enabledKeyboardIds.find((id) => KEYBOARD_NAMES.get(id) === choice);
      if (id) this.#activateKeyboard(id);
    });
  }

  async openKeyboardSettings() {
    this.phone.openSettings("keyboards");
  }

  #activateKeyboard(id: string): void {
    if (!this.#enabledKeyboardIds.includes(id)) return;
    this.phone.settings.update({ keyboardActive: id === KEYBOARD_ID });
  }

  get #enabledKeyboardIds(): string[] {
    const { keyboardEnabled } = this.phone.settings.current;
    return keyboardEnabled ? [KEYBOARD_ID, PLAIN_KEYBOARD_ID] : [PLAIN_KEYBOARD_ID];
  }

  get #activeKeyboardId(): string {
    const { keyboardEnabled, keyboardActive } = this.phone.settings.current;
    return keyboardEnabled && keyboardActive ? KEYBOARD_ID : PLAIN_KEYBOARD_ID;
  }
}
