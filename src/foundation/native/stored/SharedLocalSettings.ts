/** Settings of the main app's keyboard page. The keyboard reads them each time it appears. */
export interface SharedLocalSettings {
  /** Whether the device vibrates when the user presses a key. */
  enableInputMethodHaptics: boolean;
}
