import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { retryWithoutDelay } from "../../foundation/tasks/withRetries";

/**
 * Returns the stored description of the text field in which the last dictation was started. Changes
 * to it don't emit an event.
 */
export const readKeyboardInputContext = () => sharedStorageService.getItem("keyboardInputContext");

export const storeKeyboardInputContext = (context: KeyboardInputContext) =>
  sharedStorageService.setItem("keyboardInputContext", context);

export const deleteKeyboardInputContext = () =>
  sharedStorageService.removeItem("keyboardInputContext");

/**
 * Deletes the stored text around the caret, but keeps the host app's ID. The keyboard needs this
 * ID, because a dictation can be undone only in the app where it was inserted.
 */
export async function deleteStoredFieldText(): Promise<void> {
  const context = await readKeyboardInputContext();
  if (context) await storeContextWithoutText(context);
}

export async function storeContextWithoutText(context: KeyboardInputContext): Promise<void> {
  const { textBeforeCursor, selectedText, textAfterCursor, ...rest } = context;
  // Writing may fail if the disk is full. In that case, delete the whole context, because deleting
  // may still work.
  await retryWithoutDelay(() => storeKeyboardInputContext(rest)).catch(deleteKeyboardInputContext);
}

const EMAIL_KEYBOARD_TYPE = 4;
const URL_KEYBOARD_TYPE = 6;
export const PASSWORD_KEYBOARD_TYPE = 7;

/**
 * Returns whether this is a password field. Host apps don't report the text of password fields, and
 * dictated passwords must not be stored.
 */
export const isPasswordField = ({ keyboardType }: KeyboardInputContext) =>
  keyboardType === PASSWORD_KEYBOARD_TYPE;

export const canContainSentences = ({ keyboardType }: KeyboardInputContext) =>
  keyboardType !== EMAIL_KEYBOARD_TYPE &&
  keyboardType !== URL_KEYBOARD_TYPE &&
  keyboardType !== PASSWORD_KEYBOARD_TYPE;
