import { Linking } from "react-native";
import { type KeyboardStatus, KeyboardStatusModule } from "./native/KeyboardStatusModule";
import { requireModule } from "./native/requireModule";
import { IS_IOS } from "./platformConstants";

export const TALVORAN_KEYBOARD_ID = "com.talvoran.mobile.keyboard";

/** Which keyboard the phone uses. A failure of the phone goes to the caller. */
export class KeyboardStatusService {
  async isKeyboardEnabled(): Promise<boolean> {
    return getModule().isKeyboardEnabled();
  }

  async isFullAccessEnabled(): Promise<boolean> {
    return getModule().isFullAccessEnabled();
  }

  async isKeyboardActive(): Promise<boolean> {
    const id = IS_IOS && (await this.getActiveKeyboardId());
    return id ? id === TALVORAN_KEYBOARD_ID : getModule().isKeyboardActive();
  }

  async getKeyboardStatus(): Promise<KeyboardStatus> {
    return getModule().getKeyboardStatus();
  }

  async switchKeyboard(id = TALVORAN_KEYBOARD_ID): Promise<void> {
    return getModule().switchKeyboard(id);
  }

  async switchNextKeyboard(): Promise<void> {
    return getModule().switchNextKeyboard();
  }

  async showKeyboardSwitcher(): Promise<void> {
    return getModule().showKeyboardSwitcher();
  }

  async getActiveKeyboardId(): Promise<string | null> {
    return (await KeyboardStatusModule?.getActiveKeyboardId?.()) ?? null;
  }

  /** The app's own page of the settings where the phone has no other. */
  async openKeyboardSettings(): Promise<void> {
    if (!KeyboardStatusModule?.openKeyboardSettings) return Linking.openSettings();
    return KeyboardStatusModule.openKeyboardSettings();
  }
}

const getModule = () => requireModule(KeyboardStatusModule, "KeyboardStatusModule");

export const keyboardStatusService = new KeyboardStatusService();
