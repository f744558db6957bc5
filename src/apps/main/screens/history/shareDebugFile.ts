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

let isRunning = false;

/** For staff: the recording with its log and the server's report, in one archive. */
export async function shareDebugFile({ id }: VoiceHistoryModel): Promise<void> {
  // Two would work in the same folder.
  if (isRunning) return;
  isRunning = true;
  try {
    const row = await voiceHistoryActions.getHistoryItem(id);
    const folder = row?.audio_local_path && audioCacheService.getAudioDirPath(row.audio_local_path);
    if (!folder || !(await FileSystemModule.exists(folder))) {
      GlobalToast.error(t("messages__error__no_audio_file"));
      return;
    }
    await requireModule(FileShareModule, "FileShareModule").share({
      title: "Share debug file",
      path: await pack(row, folder),
    });
  } finally {
    isRunning = false;
  }
}

async function pack({ debug_info }: VoiceHistoryModel, folder: string): Promise<string> {
  const { temporary } = FileSystemModule.getConstants();
  const staging = joinPath(temporary, "share_temp");
  const archive = `${staging}.zip`;
  for (const path of [staging, archive]) {
    if (await FileSystemModule.exists(path)) {
      await FileSystemModule.remove(path).catch((error) => console.error(error));
    }
  }
  await FileSystemModule.makeFolder(staging);
  await copyFileToTarget(folder, joinPath(staging, folder.split("/").at(-1)));
  const log = DEBUG_FILE_NAMES.RECORDING_LOG;
  await copyFileToTarget(debugFileService.getPath(log), joinPath(staging, log));
  const info = JSON.stringify(debug_info ?? {}, null, 2);
  await FileSystemModule.write(joinPath(staging, "debug_info.json"), info);
  await FileSystemModule.zip(staging, archive);
  return archive;
}
