import { getDirectorySize } from "../../../foundation/files/getDirectorySize";
import { DEFAULT_AUDIO_CACHE_DIR, joinPath } from "../../../foundation/files/paths";
import { FileSystemModule } from "../../../foundation/native/FileSystemModule";
import { withRetries } from "../../../foundation/tasks/withRetries";
import { findSoundFile } from "./findSoundFile";

const UNKEPT = "unkept";
const OWNER = "of-";
/** All of them together would keep a recording waiting that begins meanwhile. */
const FOLDERS_AT_ONCE = 20;

/** The recordings of both apps: a folder for each, with the whole of it and its clips. */
export class AudioCacheService {
  /**
   * The folder of the recording that a path lies in, "" when it lies in none.
   * Only the part behind "/audio/" counts, whichever app has written the path down.
   */
  getAudioDirPath(path?: string | null): string {
    const [, name] = /\/audio\/([^/]*)/.exec(path ?? "") ?? [];
    return name && name !== "." && name !== ".." ? joinPath(DEFAULT_AUDIO_CACHE_DIR, name) : "";
  }

  async clearAudioCache(path?: string | null): Promise<void> {
    const folder = this.getAudioDirPath(path);
    if (folder) await remove(folder);
  }

  async clearAudioCaches(paths: readonly (string | null)[]): Promise<void> {
    for (let begin = 0; begin < paths.length; begin += FOLDERS_AT_ONCE) {
      const some = paths.slice(begin, begin + FOLDERS_AT_ONCE);
      await Promise.all(some.map((path) => this.clearAudioCache(path)));
    }
  }

  /** Keeps only the whole recording, in its smaller form. False without a path. */
  async clearAudioClipFiles(path?: string | null): Promise<false | undefined> {
    if (!path) return false;
    const folder = this.getAudioDirPath(path);
    if (!folder) return undefined;
    await remove(joinPath(folder, "clips_wav"));
    await remove(joinPath(folder, "clips_ogg"));
    const wav = joinPath(folder, "record_audio.wav");
    if ((await findSoundFile(wav))?.kind === "ogg") await remove(wav);
    return undefined;
  }

  /** The folders of all recordings, the newest first. */
  async listRecordings(): Promise<{ path: string; modifiedAt: number }[]> {
    if (!(await exists(DEFAULT_AUDIO_CACHE_DIR))) return [];
    const folders = await FileSystemModule.list(DEFAULT_AUDIO_CACHE_DIR);
    return folders
      .map(({ path, modifiedAt }) => ({ path: joinPath(path), modifiedAt: modifiedAt || 0 }))
      .sort((one, other) => other.modifiedAt - one.modifiedAt);
  }

  /** No history takes this recording up: it goes with its dictation, or at the next start. */
  excludeFromHistory(path?: string | null): Promise<void> {
    return this.#mark(path, UNKEPT);
  }

  /** For a recording that never gets its row. */
  markOwner(path?: string | null, userId?: string | null): Promise<void> {
    return this.#mark(path, userId && OWNER + encodeURIComponent(userId));
  }

  /** An empty file also has room on a full disk, and without it a password may come to light. */
  async #mark(path: string | null | undefined, name: string | null | undefined): Promise<void> {
    const folder = this.getAudioDirPath(path);
    if (!folder || !name) return;
    await withRetries(() => FileSystemModule.write(joinPath(folder, name), "")).catch(() => {});
  }

  /** The id of who has spoken it; null where nobody knows. */
  async readOwner(folder: string): Promise<string | null> {
    const files = await FileSystemModule.list(folder).catch(() => []);
    const mark = files.find(({ name }) => name.startsWith(OWNER));
    return mark ? decodeURIComponent(mark.name.slice(OWNER.length)) : null;
  }

  async isExcludedFromHistory(path?: string | null): Promise<boolean> {
    const folder = this.getAudioDirPath(path);
    return folder !== "" && exists(joinPath(folder, UNKEPT));
  }

  /** In bytes; an abort gives the sum so far. */
  getAllAudioCacheSize(options?: { signal?: AbortSignal; concurrency?: number }): Promise<number> {
    return getDirectorySize(DEFAULT_AUDIO_CACHE_DIR, options);
  }
}

const exists = (path: string) => FileSystemModule.exists(path).catch(() => false);

/** What is gone already, or will not go, is no failure: the other app deletes here too. */
const remove = (path: string) =>
  FileSystemModule.remove(path).catch(() => withRetries(() => removeIfThere(path)).catch(() => {}));

async function removeIfThere(path: string): Promise<void> {
  if (await FileSystemModule.exists(path)) await FileSystemModule.remove(path);
}

export const audioCacheService = new AudioCacheService();
