import type { KeyboardServiceModuleSpec } from "../../../src/foundation/native/KeyboardServiceModule";
import type { Phone } from "../Phone";

/** The input-method bridge: what the keyboard may do with the field written in. */
export class KeyboardServiceModule implements KeyboardServiceModuleSpec {
  constructor(private readonly phone: Phone) {}

  async getInputContext() {
    return this.phone.field.context();
  }

  async getHostAppBundleId() {
    return this.phone.field.target?.appId ?? "";
  }

  async getSelectedText() {
    return this.phone.field.context().selectedText;
  }

  async getTextBeforeCursor() {
    return this.phone.field.context().textBeforeCursor;
  }

  async getTextAfterCursor() {
    return this.phone.field.context().textAfterCursor;
  }

  async getReturnType() {
    return this.phone.field.context().returnType;
  }

  async hasInputText() {
    return this.phone.field.hasText();
  }

  async hasDarkColorScheme() {
    return this.phone.settings.now.darkMode;
  }

  async insertText(text: string) {
    this.phone.field.insertText(text);
  }

  async deleteBackward(count: number) {
    this.phone.field.deleteBackward(count);
  }

  async adjustTextPosition(offset: number) {
    this.phone.field.moveCaret(offset);
  }

  async setMarkedText(text: string, caret: number, selected: number) {
    this.phone.field.setComposingText(text, caret, selected);
  }

  async unmarkText() {
    this.phone.field.endComposing();
  }

  async performReturnAction() {
    this.phone.field.performReturn();
  }

  async openURL(address: string) {
    this.phone.open(address);
  }

  async isMainAppSuspended() {
    return this.phone.settings.now.mainAppSuspended;
  }

  async setNeedReinitialization() {}
}
