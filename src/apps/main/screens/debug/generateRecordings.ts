import { getDirectorySize } from "../../../../foundation/files/getDirectorySize";
import { DEFAULT_AUDIO_CACHE_DIR, joinPath } from "../../../../foundation/files/paths";
import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";
import { uuidV4 } from "../../../../foundation/uuid";
import { audioCacheService } from "../../../../services/audio/files/audioCacheService";
import { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";

/**
 * Target for the total size of the copies, similar to that of the recordings after years of
 * dictation.
 */
const TARGET_BYTES = 10 * 1024 ** 3;
const MAX_COPIES = 10_000;
const MAX_BATCH_SIZE = 100;

/** Returns the newest recording. Searches only the newest `pageSize` rows of the history. */
export async function findNewestRecording(
  pageSize: number,
): Promise<VoiceHistoryModel | undefined> {
  const { data } = await voiceHistoryService.getPaginationHistories({
    page: 1,
    pageSize,
    sortKey: "created_at",
    sortOrder: "desc",
  });
  return data.find((row) => row.audio_local_path);
}

export interface GenerationProgress {
  copiedCount: number;
  totalCount: number;
  /**
   * Total size of the copies. During the generation, this is the expected size of all copies. In
   * the result, it is the size of the copies that were created.
   */
  bytes: number;
}

/**
 * Creates many copies of a recording and its history row, to test the app with a large history.
 * Calls `onProgress` before the first batch, and after each batch until `signal` is aborted.
 */
export async function generateRecordings(
  row: VoiceHistoryModel,
  signal: AbortSignal,
  onProgress: (progress: GenerationProgress) => void,
): Promise<GenerationProgress> {
  const audioPath = row.audio_local_path ?? "";
  const folder = audioCacheService.getAudioDirPath(audioPath);
  const recordingSize = await getDirectorySize(folder);
  if (recordingSize === 0) throw new Error("");
  const entries = await FileSystemModule.list(folder);
  const totalCount = Math.min(Math.ceil(TARGET_BYTES / recordingSize), MAX_COPIES);
  let copiedCount = 0;
  const getProgress = () => ({ copiedCount, totalCount, bytes: totalCount * recordingSize });
  onProgress(getProgress());
  while (copiedCount < totalCount && !signal.aborted) {
    const batchSize = Math.min(MAX_BATCH_SIZE, totalCount - copiedCount);
    await Promise.all(Array.from({ length: batchSize }, () => copyRecording(row, entries)));
    copiedCount += batchSize;
    if (!signal.aborted) onProgress(getProgress());
  }
  return { copiedCount, totalCount, bytes: copiedCount * recordingSize };
}

type FolderEntries = Awaited<ReturnType<typeof FileSystemModule.list>>;

async function copyRecording(row: VoiceHistoryModel, entries: FolderEntries): Promise<void> {
  const audio_id = uuidV4();
  const folder = joinPath(DEFAULT_AUDIO_CACHE_DIR, audio_id);
  await copyEntries(entries, folder);
  const { id: _, ...values } = VoiceHistoryModel.convertToObject(row);
  const audioFilename = row.audio_local_path?.split("/").at(-1) ?? "";
  await voiceHistoryService.addHistory({
    ...values,
    audio_id,
    audio_local_path: joinPath(folder, audioFilename),
  });
}

async function copyEntries(entries: FolderEntries, folder: string): Promise<void> {
  await FileSystemModule.makeFolder(folder);
  for (const { name, path, kind } of entries) {
    const targetPath = joinPath(folder, name);
    if (kind === "folder") await copyEntries(await FileSystemModule.list(path), targetPath);
    else await FileSystemModule.copy(path, targetPath);
  }
}
