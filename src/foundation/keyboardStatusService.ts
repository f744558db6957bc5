import {
  getActiveKeyboardId,
  getKeyboardStatusModule,
  type KeyboardStatus,
  openKeyboardSettings,
} from "./native/KeyboardStatusModule";
import { IS_IOS } from "./platformConstants";

export const TALVORAN_KEYBOARD_ID = "com.talvoran.mobile.keyboard";

/** Which keyboard the phone uses. A failure of the phone goes to the caller. */
export class KeyboardStatusService {
  async isKeyboardEnabled(): Promise<boolean> {
    return getKeyboardStatusModule().isKeyboardEnabled();
  }

  async isFullAccessEnabled(): Promise<boolean> {
    return getKeyboardStatusModule().isFullAccessEnabled();
  }

  async isKeyboardActive(): Promise<boolean> {
    const id = IS_IOS && (await this.getActiveKeyboardId());
    return id ? id === TALVORAN_KEYBOARD_ID : getKeyboardStatusModule().isKeyboardActive();
  }

  async getKeyboardStatus(): Promise<KeyboardStatus> {
    return getKeyboardStatusModule().getKeyboardStatus();
  }

  async switchKeyboard(id = TALVORAN_KEYBOARD_ID): Promise<void> {
    return getKeyboardStatusModule().switchKeyboard(id);
  }

  async switchNextKeyboard(): Promise<void> {
    return getKeyboardStatusModule().switchNextKeyboard();
  }

  async showKeyboardSwitcher(): Promise<void> {
    return getKeyboardStatusModule().showKeyboardSwitcher();
  }

  getActiveKeyboardId(): Promise<string | null> {
    return getActiveKeyboardId();
  }

  openKeyboardSettings(): Promise<void> {
    return openKeyboardSettings();
  }
}

export const keyboardStatusService = new KeyboardStatusService();
