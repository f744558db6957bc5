/**
 * Keyboard settings from the main app's Settings page. The keyboard reads them each time it
 * appears.
 */
export interface SharedLocalSettings {
  /** Whether the device vibrates when the user taps a key or a suggested word. */
  enableInputMethodHaptics: boolean;
}
