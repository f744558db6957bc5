import { FileSystemModule } from "../../foundation/native/FileSystemModule";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { withRetries } from "../../foundation/tasks/withRetries";
import { DEBUG_FILE_NAMES, debugFileService } from "../debugLog/debugFileService";
import { deleteStoredFieldText } from "../voice/keyboardInputContext";

/** What older versions and the staff have shared from a history. */
const SHARED_FILE_PATTERN = /^(Talvoran-audio-|share_temp|talvoranDB)/;

/**
 * Dictations also lie around the last caret, in what was shared, in the staff's log,
 * and in the last words of a keyboard that was killed.
 */
export async function deleteTextCopies(): Promise<void> {
  await withRetries(deleteStoredTexts);
  await debugFileService.clearLog(DEBUG_FILE_NAMES.RECORDING_LOG);
}

async function deleteStoredTexts(): Promise<void> {
  const publishedState = await sharedStorageService.getItem("voiceRecorderState");
  if (publishedState?.refinedText) await sharedStorageService.removeItem("voiceRecorderState");
  await deleteStoredFieldText();
  const { temporary } = FileSystemModule.getConstants();
  if (!(await FileSystemModule.exists(temporary))) return;
  for (const { name, path } of await FileSystemModule.list(temporary)) {
    if (SHARED_FILE_PATTERN.test(name)) await FileSystemModule.remove(path);
  }
}
