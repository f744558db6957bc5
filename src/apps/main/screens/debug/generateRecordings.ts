import { getDirectorySize } from "../../../../foundation/files/getDirectorySize";
import { DEFAULT_AUDIO_CACHE_DIR, joinPath } from "../../../../foundation/files/paths";
import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";
import { uuidV4 } from "../../../../foundation/uuid";
import { audioCacheService } from "../../../../services/audio/files/audioCacheService";
import { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";

/** A phone after years of dictating. */
const ENOUGH_BYTES = 10 * 1024 ** 3;
const MOST_COPIES = 10_000;
const AT_ONCE = 100;

/** Of so many rows of the list. */
export async function newestRecording(pageSize: number): Promise<VoiceHistoryModel | undefined> {
  const { data } = await voiceHistoryService.getPaginationHistories({
    page: 1,
    pageSize,
    sortKey: "created_at",
    sortOrder: "desc",
  });
  return data.find((row) => row.audio_local_path);
}

export interface Generated {
  done: number;
  count: number;
  /** What all of them take. */
  bytes: number;
}

/** Copies one recording with its row, again and again; tells after each batch how far it is. */
export async function generateRecordings(
  row: VoiceHistoryModel,
  signal: AbortSignal,
  tell: (generated: Generated) => void,
): Promise<Generated> {
  const path = row.audio_local_path ?? "";
  const folder = audioCacheService.getAudioDirPath(path);
  const size = await getDirectorySize(folder);
  if (size === 0) throw new Error("");
  const entries = await FileSystemModule.list(folder);
  const count = Math.min(Math.ceil(ENOUGH_BYTES / size), MOST_COPIES);
  let done = 0;
  const generated = () => ({ done, count, bytes: count * size });
  tell(generated());
  while (done < count && !signal.aborted) {
    const batch = Math.min(AT_ONCE, count - done);
    await Promise.all(Array.from({ length: batch }, () => copyRecording(row, entries)));
    done += batch;
    if (!signal.aborted) tell(generated());
  }
  return { done, count, bytes: done * size };
}

type Entries = Awaited<ReturnType<typeof FileSystemModule.list>>;

async function copyRecording(row: VoiceHistoryModel, entries: Entries): Promise<void> {
  const audio_id = uuidV4();
  const folder = joinPath(DEFAULT_AUDIO_CACHE_DIR, audio_id);
  await copyEntries(entries, folder);
  const { id: _, ...values } = VoiceHistoryModel.convertToObject(row);
  const name = row.audio_local_path?.split("/").at(-1) ?? "";
  await voiceHistoryService.addHistory({
    ...values,
    audio_id,
    audio_local_path: joinPath(folder, name),
  });
}

async function copyEntries(entries: Entries, folder: string): Promise<void> {
  await FileSystemModule.makeFolder(folder);
  for (const { name, path, kind } of entries) {
    const target = joinPath(folder, name);
    if (kind === "folder") await copyEntries(await FileSystemModule.list(path), target);
    else await FileSystemModule.copy(path, target);
  }
}
