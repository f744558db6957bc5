import { type AccessibilitySettings, type AppName, MAIN_APP_ID } from "../../contract";
import type { Phone, SettingsPage } from "../Phone";

export type NightMode = "light" | "dark" | "unspecified";

/** The possible values of `AppState` in React Native on Android. */
export type AppState = "active" | "background";

export interface SystemConstants {
  apiLevel: number;
  screen: { width: number; height: number; scale: number };
  colorScheme: "light" | "dark";
  appState: AppState;
  accessibility: AccessibilitySettings;
}

/** The native side of React Native's own APIs, such as links, the app state and the back button. */
export class SystemModule {
  constructor(
    private readonly phone: Phone,
    private readonly app: AppName,
  ) {}

  getConstants(): SystemConstants & Record<string, unknown> {
    const { apiLevel, screen, accessibility } = this.phone.settings.current;
    const { colorScheme, [this.app]: app } = this.phone;
    return { apiLevel, screen, colorScheme, appState: app.appState, accessibility };
  }

  async getInitialLink() {
    return this.app === "main" ? this.phone.main.initialLink : null;
  }

  async canOpenLink(link: string) {
    return this.phone.canOpenLink(link);
  }

  async openLink(link: string) {
    this.phone.openLink(link);
  }

  async resolveWebUrl(url: string) {
    return this.phone.resolveWebUrl(url);
  }

  async openSettings(page: SettingsPage) {
    this.phone.openSettings(page);
  }

  async setNightMode(mode: NightMode) {
    this.phone.setNightMode(mode);
  }

  /**
   * Called with each announcement that an app requests from the screen reader. Tests look for these
   * calls in the simulator's log.
   */
  announce(_text: string) {}

  /**
   * Called when Android would play the click sound. Tests look for these calls in the simulator's
   * log.
   *
   * Must not be async, because that would delay the next call to this module, which may change the
   * focus.
   */
  playClickSound() {}

  async leaveApp() {
    this.phone.leaveMainApp();
  }

  async dismissKeyboard() {
    // Don't take the focus from another app's text field while the main app is in the background.
    if (this.phone.hostField.textField?.appId === MAIN_APP_ID) this.phone.blurField();
  }

  async checkPermission(permission: string) {
    return this.phone.permissions.getState(permission) === "granted";
  }
}
