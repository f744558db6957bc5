import { Linking } from "react-native";
import { type KeyboardStatus, KeyboardStatusModule } from "./native/KeyboardStatusModule";
import { requireModule } from "./native/requireModule";
import { IS_IOS } from "./platformConstants";

export const TALVORAN_KEYBOARD_ID = "com.talvoran.mobile.keyboard";

/**
 * Reads the keyboard's status and switches between keyboards. Rejects if the native module fails.
 */
export class KeyboardStatusService {
  async isKeyboardEnabled(): Promise<boolean> {
    return getStatusModule().isKeyboardEnabled();
  }

  async isFullAccessEnabled(): Promise<boolean> {
    return getStatusModule().isFullAccessEnabled();
  }

  async isKeyboardActive(): Promise<boolean> {
    const activeKeyboardId = IS_IOS && (await this.getActiveKeyboardId());
    return activeKeyboardId
      ? activeKeyboardId === TALVORAN_KEYBOARD_ID
      : getStatusModule().isKeyboardActive();
  }

  async getKeyboardStatus(): Promise<KeyboardStatus> {
    return getStatusModule().getKeyboardStatus();
  }

  async switchKeyboard(keyboardId = TALVORAN_KEYBOARD_ID): Promise<void> {
    return getStatusModule().switchKeyboard(keyboardId);
  }

  async switchNextKeyboard(): Promise<void> {
    return getStatusModule().switchNextKeyboard();
  }

  async showKeyboardSwitcher(): Promise<void> {
    return getStatusModule().showKeyboardSwitcher();
  }

  async getActiveKeyboardId(): Promise<string | null> {
    return (await KeyboardStatusModule?.getActiveKeyboardId?.()) ?? null;
  }

  /**
   * Opens the system's list of keyboards. If the native module can't do that, opens the app's own
   * page in the system settings.
   */
  async openKeyboardSettings(): Promise<void> {
    if (!KeyboardStatusModule?.openKeyboardSettings) return Linking.openSettings();
    return KeyboardStatusModule.openKeyboardSettings();
  }
}

const getStatusModule = () => requireModule(KeyboardStatusModule, "KeyboardStatusModule");

export const keyboardStatusService = new KeyboardStatusService();
