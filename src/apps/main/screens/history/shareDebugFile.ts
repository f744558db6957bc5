import { copyFileToTarget } from "../../../../foundation/files/copyFileToTarget";
import { joinPath } from "../../../../foundation/files/paths";
import { FileShareModule } from "../../../../foundation/native/FileShareModule";
import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";
import { requireModule } from "../../../../foundation/native/requireModule";
import { t } from "../../../../i18n/i18n";
import { audioCacheService } from "../../../../services/audio/files/audioCacheService";
import { DEBUG_FILE_NAMES, debugFileService } from "../../../../services/debugLog/debugFileService";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";

let isSharing = false;

/** For staff: shares an archive with the recording, the log and the server's debug info. */
export async function shareDebugFile({ id }: VoiceHistoryModel): Promise<void> {
  // Two simultaneous calls would use the same temporary folder.
  if (isSharing) return;
  isSharing = true;
  try {
    const row = await voiceHistoryActions.getHistoryItem(id);
    const folder = row?.audio_local_path && audioCacheService.getAudioDirPath(row.audio_local_path);
    if (!folder || !(await FileSystemModule.exists(folder))) {
      GlobalToast.error(t("messages__error__no_audio_file"));
      return;
    }
    await requireModule(FileShareModule, "FileShareModule").share({
      title: "Share debug file",
      path: await createDebugArchive(row, folder),
    });
  } finally {
    isSharing = false;
  }
}

async function createDebugArchive(
  { debug_info }: VoiceHistoryModel,
  folder: string,
): Promise<string> {
  const { temporary } = FileSystemModule.getConstants();
  const stagingFolder = joinPath(temporary, "share_temp");
  const archivePath = `${stagingFolder}.zip`;
  for (const path of [stagingFolder, archivePath]) {
    if (await FileSystemModule.exists(path)) {
      await FileSystemModule.remove(path).catch((error) => console.error(error));
    }
  }
  await FileSystemModule.makeFolder(stagingFolder);
  await copyFileToTarget(folder, joinPath(stagingFolder, folder.split("/").at(-1)));
  const logFilename = DEBUG_FILE_NAMES.RECORDING_LOG;
  await copyFileToTarget(
    debugFileService.getPath(logFilename),
    joinPath(stagingFolder, logFilename),
  );
  const debugInfoJson = JSON.stringify(debug_info ?? {}, null, 2);
  await FileSystemModule.write(joinPath(stagingFolder, "debug_info.json"), debugInfoJson);
  await FileSystemModule.zip(stagingFolder, archivePath);
  return archivePath;
}
