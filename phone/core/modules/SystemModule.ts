import { type AccessibilitySettings, type AppName, MAIN_APP_ID } from "../../contract";
import type { Phone, SettingsPage } from "../Phone";

export type NightMode = "light" | "dark" | "unspecified";

/** On Android React Native knows no other states. */
export type AppState = "active" | "background";

export interface SystemConstants {
  apiLevel: number;
  screen: { width: number; height: number; scale: number };
  colorScheme: "light" | "dark";
  appState: AppState;
  accessibility: AccessibilitySettings;
}

/** The phone's side of what React Native itself offers: links, app state, the back control … */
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

  /** The screen reader says the text. Tests find it in the log. */
  announce(_text: string) {}

  /** Tests find this in the log, too. Not async: the next call would wait, and may be about the focus. */
  playClickSound() {}

  async leaveApp() {
    this.phone.leaveMainApp();
  }

  async dismissKeyboard() {
    // An app in the background has no say over another one's field.
    if (this.phone.hostField.textField?.appId === MAIN_APP_ID) this.phone.blurField();
  }

  async checkPermission(permission: string) {
    return this.phone.permissions.getState(permission) === "granted";
  }
}
