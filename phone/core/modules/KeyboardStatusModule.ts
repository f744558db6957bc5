import type { KeyboardStatusModuleSpec } from "../../../src/foundation/native/KeyboardStatusModule";
import { KEYBOARD_ID } from "../../contract";
import type { Phone } from "../Phone";

/** The ID of the keyboard that comes with the phone. */
const PLAIN_KEYBOARD_ID = "com.example.keyboard";

const KEYBOARD_NAMES = new Map([
  [KEYBOARD_ID, "Talvoran"],
  [PLAIN_KEYBOARD_ID, "Plain keyboard"],
]);

/** Reports and changes which keyboards are enabled and which of them is in use. */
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
   * On Android, only the keyboard in use can switch to another one. Otherwise, the user has to
   * choose.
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
    // The call resolves when the list is open. It does not wait for the user's choice.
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
