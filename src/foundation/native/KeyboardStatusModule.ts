import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface KeyboardStatus {
  /** Whether the keyboard is enabled in the system settings. */
  enabled: boolean;
  /** Whether the device currently uses this keyboard. */
  active: boolean;
  /**
   * On Android, true as soon as the keyboard is enabled, because Android has no restricted access.
   */
  fullAccessEnabled: boolean;
}

export interface KeyboardStatusModuleSpec extends TurboModule {
  isKeyboardEnabled(): Promise<boolean>;
  isFullAccessEnabled(): Promise<boolean>;
  /** The main app calls this function every second during the onboarding. */
  isKeyboardActive(): Promise<boolean>;
  getKeyboardStatus(): Promise<KeyboardStatus>;
  /**
   * Android lets only the current keyboard switch to another one. So this call has no effect if the
   * user has selected another keyboard than Talvoran's. It also has no effect if the ID is unknown,
   * disabled or empty.
   */
  switchKeyboard(id: string): Promise<void>;
  /** Has no effect while the device uses another keyboard than Talvoran's. */
  switchNextKeyboard(): Promise<void>;
  /** Opens the system's list of enabled keyboards. */
  showKeyboardSwitcher(): Promise<void>;
  getActiveKeyboardId?(): Promise<string | null>;
  /**
   * On Android, this function must start the settings from the main activity and in its task,
   * without `FLAG_ACTIVITY_NEW_TASK`. Otherwise, the app can't open a hint over the settings.
   */
  openKeyboardSettings?(): Promise<void>;
}

/** Null if the device doesn't have this module. */
export const KeyboardStatusModule =
  TurboModuleRegistry.get<KeyboardStatusModuleSpec>("KeyboardStatusModule");
