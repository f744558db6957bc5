import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { retryImmediately } from "../../foundation/tasks/withRetries";

/** The field that the last start was for; no event tells of a new one. */
export const readKeyboardInputContext = () => sharedStorageService.getItem("keyboardInputContext");

export const storeKeyboardInputContext = (context: KeyboardInputContext) =>
  sharedStorageService.setItem("keyboardInputContext", context);

export const deleteKeyboardInputContext = () =>
  sharedStorageService.removeItem("keyboardInputContext");

/** Which app it was in stays: what was written in another one cannot be taken back there. */
export async function deleteStoredFieldText(): Promise<void> {
  const context = await readKeyboardInputContext();
  if (context) await storeContextWithoutText(context);
}

export async function storeContextWithoutText(context: KeyboardInputContext): Promise<void> {
  const { textBeforeCursor, selectedText, textAfterCursor, ...rest } = context;
  // On a full phone only what goes whole can go, and people delete to make room.
  await retryImmediately(() => storeKeyboardInputContext(rest)).catch(deleteKeyboardInputContext);
}

const EMAIL_KEYBOARD_TYPE = 4;
const URL_KEYBOARD_TYPE = 6;
export const PASSWORD_KEYBOARD_TYPE = 7;

/** The host tells nothing of what stands in it, and nothing of it may be kept. */
export const isPasswordField = ({ keyboardType }: KeyboardInputContext) =>
  keyboardType === PASSWORD_KEYBOARD_TYPE;

export const canContainSentences = ({ keyboardType }: KeyboardInputContext) =>
  keyboardType !== EMAIL_KEYBOARD_TYPE &&
  keyboardType !== URL_KEYBOARD_TYPE &&
  keyboardType !== PASSWORD_KEYBOARD_TYPE;
