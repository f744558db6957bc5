/**
 * Keyboard settings from the main app's Settings page. The keyboard reads them each time it
 * appears.
 */
export interface SharedLocalSettings {
  /** Whether the device vibrates when the user presses a key of the keyboard. */
  enableInputMethodHaptics: boolean;
}
