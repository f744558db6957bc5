import { KEYBOARD_HEIGHT, KEYBOARD_ID, type PhoneSettings } from "../contract";
import type { AppState } from "./modules/SystemModule";
import type { Phone } from "./Phone";

/**
 * The keyboard at the bottom of the screen: Talvoran's while it is the chosen
 * one, else the plain one that every phone comes with.
 */
export class SoftKeyboard {
  #visibleKeyboard: "talvoran" | "plain" | null = null;
  /** A person may tap a field before Talvoran's script has run. */
  #isScriptLoaded = false;
  #isMounted = false;
  #appState: AppState = "background";

  constructor(private readonly phone: Phone) {
    phone.settings.subscribe((current, previous) => {
      if (isTalvoranActive(current) === isTalvoranActive(previous)) return;
      if (this.#visibleKeyboard) this.show();
      if (!isTalvoranActive(current)) this.#endService();
    });
  }

  /** Talvoran's service is resumed before it first shows the keyboard, and stays so while hidden. */
  get appState(): AppState {
    return this.#appState;
  }

  get visibleKeyboard(): "talvoran" | "plain" | null {
    return this.#visibleKeyboard;
  }

  /** For the field with the focus. One that is up already hears of the new field. */
  show(): void {
    const keyboard = isTalvoranActive(this.phone.settings.current) ? "talvoran" : "plain";
    if (this.#visibleKeyboard !== keyboard) this.hide();
    const wasHidden = this.#visibleKeyboard === null;
    this.#visibleKeyboard = keyboard;
    if (keyboard === "talvoran") this.#showTalvoranKeyboard();
    if (!wasHidden) return;
    const { width, height } = this.phone.settings.current.screen;
    const top = height - KEYBOARD_HEIGHT;
    const endCoordinates = { screenX: 0, screenY: top, width, height: KEYBOARD_HEIGHT };
    this.phone.emit("main", "keyboardDidShow", { endCoordinates, duration: 0 });
  }

  hide(): void {
    if (!this.#visibleKeyboard) return;
    if (this.#visibleKeyboard === "talvoran") {
      this.#emitToKeyboard("cancelTouches", {});
      this.#emitToKeyboard("onKeyboardWillHide", this.#createEventPayload());
      this.#emitToKeyboard("onKeyboardDidHide", this.#createEventPayload());
    }
    this.#visibleKeyboard = null;
    this.phone.emit("main", "keyboardDidHide", { duration: 0 });
  }

  /** Talvoran's script has run. */
  onScriptLoaded(): void {
    this.#isScriptLoaded = true;
    this.#isMounted = false;
    if (this.#visibleKeyboard === "talvoran") this.#showTalvoranKeyboard();
  }

  onScriptStart(): void {
    this.#isScriptLoaded = false;
    this.#appState = "background";
  }

  #showTalvoranKeyboard(): void {
    if (!this.#isScriptLoaded) return;
    this.#setAppState("active");
    if (!this.#isMounted) {
      this.#isMounted = true;
      const props = {
        isDarkMode: this.phone.settings.current.darkMode,
        ...this.#createEventPayload(),
      };
      this.#emitToKeyboard("mountRoot", { component: "keyboard", props });
    }
    this.#emitToKeyboard("onKeyboardWillShow", this.#createEventPayload());
    this.#emitToKeyboard("onKeyboardDidShow", this.#createEventPayload());
  }

  /** Android ends the service of a keyboard that is no longer chosen, and with it the surface. */
  #endService(): void {
    if (this.#isMounted) this.#emitToKeyboard("unmountRoot", { component: "keyboard" });
    this.#isMounted = false;
    this.#setAppState("background");
  }

  #setAppState(state: AppState): void {
    if (state === this.#appState) return;
    this.#appState = state;
    this.#emitToKeyboard("appStateDidChange", { state });
  }

  #createEventPayload() {
    const { textField } = this.phone.hostField;
    return {
      keyboardId: KEYBOARD_ID,
      hostAppBundleId: textField?.appId ?? "",
      returnType: textField?.returnType ?? 0,
    };
  }

  #emitToKeyboard(event: string, payload: unknown): void {
    if (this.#isScriptLoaded) this.phone.emit("keyboard", event, payload);
  }
}

const isTalvoranActive = ({ keyboardEnabled, keyboardActive }: PhoneSettings) =>
  keyboardEnabled && keyboardActive;
