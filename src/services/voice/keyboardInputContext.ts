import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { retryImmediately } from "../../foundation/tasks/withRetries";

/** The field that the last start was for; no event tells of a new one. */
export const readKeyboardInputContext = () => sharedStorageService.getItem("keyboardInputContext");

export const storeKeyboardInputContext = (context: KeyboardInputContext) =>
  sharedStorageService.setItem("keyboardInputContext", context);

export const forgetKeyboardInputContext = () =>
  sharedStorageService.removeItem("keyboardInputContext");

/** Which app it was in stays: what was written in another one cannot be taken back there. */
export async function forgetTextAround(): Promise<void> {
  const context = await readKeyboardInputContext();
  if (context) await storeWithoutText(context);
}

export async function storeWithoutText(context: KeyboardInputContext): Promise<void> {
  const { textBeforeCursor, selectedText, textAfterCursor, ...rest } = context;
  // On a full phone only what goes whole can go, and people delete to make room.
  await retryImmediately(() => storeKeyboardInputContext(rest)).catch(forgetKeyboardInputContext);
}

const EMAIL_ADDRESS = 4;
const WEB_ADDRESS = 6;
export const PASSWORD = 7;

/** The host tells nothing of what stands in it, and nothing of it may be kept. */
export const isPasswordField = ({ keyboardType }: KeyboardInputContext) =>
  keyboardType === PASSWORD;

export const mayHoldSentences = ({ keyboardType }: KeyboardInputContext) =>
  keyboardType !== EMAIL_ADDRESS && keyboardType !== WEB_ADDRESS && keyboardType !== PASSWORD;
