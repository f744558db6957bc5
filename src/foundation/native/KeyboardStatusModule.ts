import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface KeyboardStatus {
  /** In the system's list of keyboards. */
  enabled: boolean;
  /** The one in use. */
  active: boolean;
  /** True as soon as the keyboard is enabled: Android knows no lesser access. */
  fullAccessEnabled: boolean;
}

export interface KeyboardStatusModuleSpec extends TurboModule {
  isKeyboardEnabled(): Promise<boolean>;
  isFullAccessEnabled(): Promise<boolean>;
  /** Called every second. */
  isKeyboardActive(): Promise<boolean>;
  getKeyboardStatus(): Promise<KeyboardStatus>;
  /**
   * Android lets only the keyboard in use hand over to another one: while the user has chosen
   * another keyboard than Talvoran's, this changes nothing. Nor does an unknown, disabled or empty id.
   */
  switchKeyboard(id: string): Promise<void>;
  /** Changes nothing either while another keyboard than Talvoran's is in use. */
  switchNextKeyboard(): Promise<void>;
  /** Opens the system's list of enabled keyboards. */
  showKeyboardSwitcher(): Promise<void>;
  getActiveKeyboardId?(): Promise<string | null>;
  /**
   * On Android, starts the settings from the main activity and in its task, without
   * `FLAG_ACTIVITY_NEW_TASK`: otherwise no hint can be opened over them.
   */
  openKeyboardSettings?(): Promise<void>;
}

/** Some phones lack it. */
export const KeyboardStatusModule =
  TurboModuleRegistry.get<KeyboardStatusModuleSpec>("KeyboardStatusModule");
