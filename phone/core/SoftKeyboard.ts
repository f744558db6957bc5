import { KEYBOARD_HEIGHT, KEYBOARD_ID, type PhoneSettings } from "../contract";
import type { AppState } from "./modules/SystemModule";
import type { Phone } from "./Phone";

/**
 * The keyboard at the bottom of the screen: Talvoran's while it is the chosen
 * one, else the plain one that every phone comes with.
 */
export class SoftKeyboard {
  #shown: "talvoran" | "plain" | null = null;
  /** A person may tap a field before Talvoran's script has run. */
  #isStarted = false;
  #isMounted = false;
  #appState: AppState = "background";

  constructor(private readonly phone: Phone) {
    phone.settings.subscribe((now, before) => {
      if (isChosen(now) === isChosen(before)) return;
      if (this.#shown) this.show();
      if (!isChosen(now)) this.#endService();
    });
  }

  /** Talvoran's service is resumed before it first shows the keyboard, and stays so while hidden. */
  get appState(): AppState {
    return this.#appState;
  }

  get shown(): "talvoran" | "plain" | null {
    return this.#shown;
  }

  /** For the field with the focus. One that is up already hears of the new field. */
  show(): void {
    const next = isChosen(this.phone.settings.now) ? "talvoran" : "plain";
    if (this.#shown !== next) this.hide();
    const appears = this.#shown === null;
    this.#shown = next;
    if (next === "talvoran") this.#showTalvoran();
    if (!appears) return;
    const { width, height } = this.phone.settings.now.screen;
    const top = height - KEYBOARD_HEIGHT;
    const endCoordinates = { screenX: 0, screenY: top, width, height: KEYBOARD_HEIGHT };
    this.phone.emit("main", "keyboardDidShow", { endCoordinates, duration: 0 });
  }

  hide(): void {
    if (!this.#shown) return;
    if (this.#shown === "talvoran") {
      this.#tell("cancelTouches", {});
      this.#tell("onKeyboardWillHide", this.#showing());
      this.#tell("onKeyboardDidHide", this.#showing());
    }
    this.#shown = null;
    this.phone.emit("main", "keyboardDidHide", { duration: 0 });
  }

  /** Talvoran's script has run. */
  start(): void {
    this.#isStarted = true;
    this.#isMounted = false;
    if (this.#shown === "talvoran") this.#showTalvoran();
  }

  stop(): void {
    this.#isStarted = false;
    this.#appState = "background";
  }

  #showTalvoran(): void {
    if (!this.#isStarted) return;
    this.#setAppState("active");
    if (!this.#isMounted) {
      this.#isMounted = true;
      const props = { isDarkMode: this.phone.settings.now.darkMode, ...this.#showing() };
      this.#tell("mountRoot", { component: "keyboard", props });
    }
    this.#tell("onKeyboardWillShow", this.#showing());
    this.#tell("onKeyboardDidShow", this.#showing());
  }

  /** Android ends the service of a keyboard that is no longer chosen, and with it the surface. */
  #endService(): void {
    if (this.#isMounted) this.#tell("unmountRoot", { component: "keyboard" });
    this.#isMounted = false;
    this.#setAppState("background");
  }

  #setAppState(state: AppState): void {
    if (state === this.#appState) return;
    this.#appState = state;
    this.#tell("appStateDidChange", { state });
  }

  #showing() {
    const { target } = this.phone.field;
    return {
      keyboardId: KEYBOARD_ID,
      hostAppBundleId: target?.appId ?? "",
      returnType: target?.returnType ?? 0,
    };
  }

  #tell(event: string, payload: unknown): void {
    if (this.#isStarted) this.phone.emit("keyboard", event, payload);
  }
}

const isChosen = ({ keyboardEnabled, keyboardActive }: PhoneSettings) =>
  keyboardEnabled && keyboardActive;
