import { FileSystemModule } from "../../foundation/native/FileSystemModule";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { withRetries } from "../../foundation/tasks/withRetries";
import { DEBUG_FILE_NAMES, debugFileService } from "../debugLog/debugFileService";
import { deleteStoredFieldText } from "../voice/keyboardInputContext";

/**
 * Matches the temporary files that are created for sharing: recordings, debug data and history
 * exports.
 */
const SHARED_FILE_PATTERN = /^(Talvoran-audio-|share_temp|talvoranDB)/;

/**
 * Deletes copies of dictated text that are stored outside the history: the text around the caret,
 * shared files, the debug log, and the last published dictation state.
 */
export async function deleteDictatedTextCopies(): Promise<void> {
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
