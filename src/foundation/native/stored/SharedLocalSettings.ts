/** Settings of the main app's keyboard page; the keyboard reads them when it shows. */
export interface SharedLocalSettings {
  /** Keys can be felt. */
  enableInputMethodHaptics: boolean;
}
