import type { KeyboardServiceModuleSpec } from "../../../src/foundation/native/KeyboardServiceModule";
import type { Phone } from "../Phone";

/** Gives the keyboard access to the focused text field. */
export class KeyboardServiceModule implements KeyboardServiceModuleSpec {
  constructor(private readonly phone: Phone) {}

  async getInputContext() {
    return this.phone.hostField.getInputContext();
  }

  async getHostAppBundleId() {
    return this.phone.hostField.textField?.appId ?? "";
  }

  async getSelectedText() {
    return this.phone.hostField.getInputContext().selectedText;
  }

  async getTextBeforeCursor() {
    return this.phone.hostField.getInputContext().textBeforeCursor;
  }

  async getTextAfterCursor() {
    return this.phone.hostField.getInputContext().textAfterCursor;
  }

  async getReturnType() {
    return this.phone.hostField.getInputContext().returnType;
  }

  async hasInputText() {
    return this.phone.hostField.hasText();
  }

  async hasDarkColorScheme() {
    return this.phone.settings.current.darkMode;
  }

  async insertText(text: string) {
    this.phone.hostField.insertText(text);
  }

  async deleteBackward(count: number) {
    this.phone.hostField.deleteBackward(count);
  }

  async adjustTextPosition(offset: number) {
    this.phone.hostField.moveCaret(offset);
  }

  async setMarkedText(text: string, caretOffset: number, selectionLength: number) {
    this.phone.hostField.setComposingText(text, caretOffset, selectionLength);
  }

  async unmarkText() {
    this.phone.hostField.finishComposing();
  }

  async performReturnAction() {
    this.phone.hostField.performReturn();
  }

  async openURL(url: string) {
    this.phone.openLink(url);
  }

  async isMainAppSuspended() {
    return this.phone.settings.current.mainAppSuspended;
  }

  async setNeedReinitialization() {}
}
