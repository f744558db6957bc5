import { KEYBOARD_HEIGHT, KEYBOARD_ID, type PhoneSettings } from "../contract";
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

  constructor(private readonly phone: Phone) {
    phone.settings.subscribe((now, before) => {
      if (this.#shown && isChosen(now) !== isChosen(before)) this.show();
    });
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
    if (next === "talvoran") this.#showTalvoran(appears);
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
      this.#tell("appStateDidChange", { state: "background" });
    }
    this.#shown = null;
    this.phone.emit("main", "keyboardDidHide", { duration: 0 });
  }

  /** Talvoran's script has run. */
  start(): void {
    this.#isStarted = true;
    this.#isMounted = false;
    if (this.#shown === "talvoran") this.#showTalvoran(true);
  }

  stop(): void {
    this.#isStarted = false;
  }

  #showTalvoran(appears: boolean): void {
    if (!this.#isStarted) return;
    if (!this.#isMounted) {
      this.#isMounted = true;
      const props = { isDarkMode: this.phone.settings.now.darkMode, ...this.#showing() };
      this.#tell("mountRoot", { component: "keyboard", props });
    }
    if (appears) this.#tell("appStateDidChange", { state: "active" });
    this.#tell("onKeyboardWillShow", this.#showing());
    this.#tell("onKeyboardDidShow", this.#showing());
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
