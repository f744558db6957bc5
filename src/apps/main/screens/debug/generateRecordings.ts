import { getDirectorySize } from "../../../../foundation/files/getDirectorySize";
import { DEFAULT_AUDIO_CACHE_DIR, joinPath } from "../../../../foundation/files/paths";
import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";
import { uuidV4 } from "../../../../foundation/uuid";
import { audioCacheService } from "../../../../services/audio/files/audioCacheService";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";

/** A phone after years of dictating. */
export const GENERATED_BYTES = 10 * 1024 ** 3;
const AT_ONCE = 100;

/** Copies one recording with its row until they fill that much; tells after each batch how far it is. */
export async function generateRecordings(
  row: VoiceHistoryModel,
  tell: (done: number, count: number) => void,
): Promise<number> {
  const path = row.audio_local_path ?? "";
  const folder = audioCacheService.getAudioDirPath(path);
  const size = await getDirectorySize(folder);
  if (size === 0) throw new Error("");
  const entries = await FileSystemModule.list(folder);
  const count = Math.ceil(GENERATED_BYTES / size);
  tell(0, count);
  for (let done = 0; done < count; ) {
    const batch = Math.min(AT_ONCE, count - done);
    await Promise.all(Array.from({ length: batch }, () => copyRecording(row, entries)));
    done += batch;
    tell(done, count);
  }
  return count;
}

type Entries = Awaited<ReturnType<typeof FileSystemModule.list>>;

async function copyRecording(row: VoiceHistoryModel, entries: Entries): Promise<void> {
  const audio_id = uuidV4();
  const folder = joinPath(DEFAULT_AUDIO_CACHE_DIR, audio_id);
  await copyEntries(entries, folder);
  const { id: _, ...values } = row;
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
