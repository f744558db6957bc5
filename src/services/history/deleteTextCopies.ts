import { FileSystemModule } from "../../foundation/native/FileSystemModule";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { withRetries } from "../../foundation/tasks/withRetries";
import { DEBUG_FILE_NAMES, debugFileService } from "../debugLog/debugFileService";
import { forgetTextAround } from "../voice/keyboardInputContext";

/** What older versions and the staff have shared from a history. */
const SHARED = /^(Talvoran-audio-|share_temp|talvoranDB)/;

/**
 * Dictations also lie around the last caret, in what was shared, in the staff's log,
 * and in the last words of a keyboard that was killed.
 */
export async function deleteTextCopies(): Promise<void> {
  await withRetries(removeTexts);
  await debugFileService.clearLog(DEBUG_FILE_NAMES.RECORDING_LOG);
}

async function removeTexts(): Promise<void> {
  const told = await sharedStorageService.getItem("voiceRecorderState");
  if (told?.refinedText) await sharedStorageService.removeItem("voiceRecorderState");
  await forgetTextAround();
  const { temporary } = FileSystemModule.getConstants();
  if (!(await FileSystemModule.exists(temporary))) return;
  for (const { name, path } of await FileSystemModule.list(temporary)) {
    if (SHARED.test(name)) await FileSystemModule.remove(path);
  }
}
