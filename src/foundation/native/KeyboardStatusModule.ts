import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface KeyboardStatus {
  /** Whether the keyboard is enabled in the system settings. */
  enabled: boolean;
  /** Whether Talvoran's keyboard is currently selected. */
  active: boolean;
  /** Whether the keyboard has Full Access (iOS). On Android, true if the keyboard is enabled. */
  fullAccessEnabled: boolean;
}

export interface KeyboardStatusModuleSpec extends TurboModule {
  isKeyboardEnabled(): Promise<boolean>;
  isFullAccessEnabled(): Promise<boolean>;
  /** The main app calls this function every second during some steps of the onboarding. */
  isKeyboardActive(): Promise<boolean>;
  getKeyboardStatus(): Promise<KeyboardStatus>;
  /**
   * Switches to the keyboard with this ID. Android allows this only to the currently selected
   * keyboard, so the call does nothing unless Talvoran's keyboard is selected. It also does nothing
   * if the ID is empty, unknown, or belongs to a disabled keyboard.
   */
  switchKeyboard(id: string): Promise<void>;
  /** Does nothing unless Talvoran's keyboard is currently selected. */
  switchNextKeyboard(): Promise<void>;
  /** Opens the system's input method picker. */
  showKeyboardSwitcher(): Promise<void>;
  getActiveKeyboardId?(): Promise<string | null>;
  /**
   * Opens the system's list of keyboards. On Android, start the settings from the main activity and
   * in its task, without `FLAG_ACTIVITY_NEW_TASK`. Otherwise, the app can't display a hint on top
   * of them.
   */
  openKeyboardSettings?(): Promise<void>;
}

/** Null if this native module is missing. */
export const KeyboardStatusModule =
  TurboModuleRegistry.get<KeyboardStatusModuleSpec>("KeyboardStatusModule");
