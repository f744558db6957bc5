import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { retryImmediately } from "../../foundation/tasks/withRetries";

/**
 * Returns the text field that the last dictation was started for. No event is emitted when it
 * changes.
 */
export const readKeyboardInputContext = () => sharedStorageService.getItem("keyboardInputContext");

export const storeKeyboardInputContext = (context: KeyboardInputContext) =>
  sharedStorageService.setItem("keyboardInputContext", context);

export const deleteKeyboardInputContext = () =>
  sharedStorageService.removeItem("keyboardInputContext");

/**
 * Deletes the stored text around the caret, but keeps the ID of the host app. The keyboard needs
 * this ID, because dictated text can be undone only in the app where it was inserted.
 */
export async function deleteStoredFieldText(): Promise<void> {
  const context = await readKeyboardInputContext();
  if (context) await storeContextWithoutText(context);
}

export async function storeContextWithoutText(context: KeyboardInputContext): Promise<void> {
  const { textBeforeCursor, selectedText, textAfterCursor, ...rest } = context;
  // On a full disk, writing may fail while deleting still works. Then the whole context is deleted.
  await retryImmediately(() => storeKeyboardInputContext(rest)).catch(deleteKeyboardInputContext);
}

const EMAIL_KEYBOARD_TYPE = 4;
const URL_KEYBOARD_TYPE = 6;
export const PASSWORD_KEYBOARD_TYPE = 7;

/**
 * Returns whether this is a password field. The host app doesn't report the text of such a field,
 * and nothing that is dictated into it may be stored.
 */
export const isPasswordField = ({ keyboardType }: KeyboardInputContext) =>
  keyboardType === PASSWORD_KEYBOARD_TYPE;

export const canContainSentences = ({ keyboardType }: KeyboardInputContext) =>
  keyboardType !== EMAIL_KEYBOARD_TYPE &&
  keyboardType !== URL_KEYBOARD_TYPE &&
  keyboardType !== PASSWORD_KEYBOARD_TYPE;
