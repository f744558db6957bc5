import type { KeyboardStatusModuleSpec } from "../../../src/foundation/native/KeyboardStatusModule";
import { KEYBOARD_ID } from "../../contract";
import type { Phone } from "../Phone";

/** The one that every phone comes with. */
const PLAIN_KEYBOARD_ID = "com.example.keyboard";

const NAMES = new Map([
  [KEYBOARD_ID, "Talvoran"],
  [PLAIN_KEYBOARD_ID, "Plain keyboard"],
]);

/** Which keyboards are enabled, and which of them is in use. */
export class KeyboardStatusModule implements KeyboardStatusModuleSpec {
  constructor(private readonly phone: Phone) {}

  async getKeyboardStatus() {
    const enabled = this.phone.settings.now.keyboardEnabled;
    return { enabled, active: this.#activeId === KEYBOARD_ID, fullAccessEnabled: enabled };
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
    return this.#activeId;
  }

  /** Only the keyboard in use may hand over to another one. The rest is the user's choice. */
  async switchKeyboard(id: string) {
    if (this.#activeId === KEYBOARD_ID) this.#choose(id);
  }

  async switchNextKeyboard() {
    const next = this.#enabledIds.find((id) => id !== this.#activeId);
    if (next) await this.switchKeyboard(next);
  }

  async showKeyboardSwitcher() {
    const choices = this.#enabledIds.map((id) => NAMES.get(id) ?? id);
    // The caller hears that the list is open, not what the person chooses.
    this.phone.prompts.ask({ title: "Choose a keyboard", choices }).then((choice) => {
      const id = this.#enabledIds.find((id) => NAMES.get(id) === choice);
      if (id) this.#choose(id);
    });
  }

  async openKeyboardSettings() {
    this.phone.openSettings("keyboards");
  }

  #choose(id: string): void {
    if (!this.#enabledIds.includes(id)) return;
    this.phone.settings.change({ keyboardActive: id === KEYBOARD_ID });
  }

  get #enabledIds(): string[] {
    const { keyboardEnabled } = this.phone.settings.now;
    return keyboardEnabled ? [KEYBOARD_ID, PLAIN_KEYBOARD_ID] : [PLAIN_KEYBOARD_ID];
  }

  get #activeId(): string {
    const { keyboardEnabled, keyboardActive } = this.phone.settings.now;
    return keyboardEnabled && keyboardActive ? KEYBOARD_ID : PLAIN_KEYBOARD_ID;
  }
}
