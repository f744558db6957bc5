import { KEYBOARD_HEIGHT, KEYBOARD_ID, type PhoneSettings } from "../contract";
import type { AppState } from "./modules/SystemModule";
import type { Phone } from "./Phone";

/**
 * The on-screen keyboard: Talvoran's if the user has enabled and selected it, otherwise the phone's
 * plain keyboard.
 */
export class SoftKeyboard {
  #visibleKeyboard: "talvoran" | "plain" | null = null;
  /** Whether Talvoran's script has run. The user can open the keyboard before that. */
  #isScriptLoaded = false;
  #isMounted = false;
  #appState: AppState = "background";

  constructor(private readonly phone: Phone) {
    phone.settings.subscribe((current, previous) => {
      if (isTalvoranKeyboardActive(current) === isTalvoranKeyboardActive(previous)) return;
      if (this.#visibleKeyboard) this.show();
      if (!isTalvoranKeyboardActive(current)) this.#stopKeyboardService();
    });
  }

  /**
   * The keyboard's `AppState`. It becomes "active" before the keyboard first opens, and stays
   * active while the keyboard is hidden.
   */
  get appState(): AppState {
    return this.#appState;
  }

  get visibleKeyboard(): "talvoran" | "plain" | null {
    return this.#visibleKeyboard;
  }

  /**
   * Opens the keyboard for the focused field. If the keyboard is already open, notifies it that the
   * field has changed.
   */
  show(): void {
    const keyboard = isTalvoranKeyboardActive(this.phone.settings.current) ? "talvoran" : "plain";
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

  /** Called when Talvoran's script has run. */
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

  /**
   * Called when the user selects another keyboard or disables Talvoran's. Android then stops the
   * keyboard's service, which also unmounts its user interface.
   */
  #stopKeyboardService(): void {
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

const isTalvoranKeyboardActive = ({ keyboardEnabled, keyboardActive }: PhoneSettings) =>
  keyboardEnabled && keyboardActive;
