import { getDirectorySize } from "../../../foundation/files/getDirectorySize";
import { DEFAULT_AUDIO_CACHE_DIR, joinPath } from "../../../foundation/files/paths";
import { FileSystemModule } from "../../../foundation/native/FileSystemModule";
import { withRetries } from "../../../foundation/tasks/withRetries";
import { findAudioFile } from "./findAudioFile";

const EXCLUDED_MARKER_FILE = "unkept";
const OWNER_FILE_PREFIX = "of-";
/** All of them together would keep a recording waiting that begins meanwhile. */
const MAX_PARALLEL_DELETIONS = 20;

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
    if (folder) await tryRemove(folder);
  }

  async clearAudioCaches(paths: readonly (string | null)[]): Promise<void> {
    for (let start = 0; start < paths.length; start += MAX_PARALLEL_DELETIONS) {
      const batch = paths.slice(start, start + MAX_PARALLEL_DELETIONS);
      await Promise.all(batch.map((path) => this.clearAudioCache(path)));
    }
  }

  /** Keeps only the whole recording, in its smaller form. False without a path. */
  async clearAudioClipFiles(path?: string | null): Promise<false | undefined> {
    if (!path) return false;
    const folder = this.getAudioDirPath(path);
    if (!folder) return undefined;
    await tryRemove(joinPath(folder, "clips_wav"));
    await tryRemove(joinPath(folder, "clips_ogg"));
    const wavPath = joinPath(folder, "record_audio.wav");
    if ((await findAudioFile(wavPath))?.kind === "ogg") await tryRemove(wavPath);
    return undefined;
  }

  /** The folders of all recordings, the newest first. */
  async listRecordings(): Promise<{ path: string; modifiedAt: number }[]> {
    if (!(await pathExists(DEFAULT_AUDIO_CACHE_DIR))) return [];
    const folders = await FileSystemModule.list(DEFAULT_AUDIO_CACHE_DIR);
    return folders
      .map(({ path, modifiedAt }) => ({ path: joinPath(path), modifiedAt: modifiedAt || 0 }))
      .sort((a, b) => b.modifiedAt - a.modifiedAt);
  }

  /** No history takes this recording up: it goes with its dictation, or at the next start. */
  excludeFromHistory(path?: string | null): Promise<void> {
    return this.#createMarkerFile(path, EXCLUDED_MARKER_FILE);
  }

  /** For a recording that never gets its row. */
  markOwner(path?: string | null, userId?: string | null): Promise<void> {
    return this.#createMarkerFile(path, userId && OWNER_FILE_PREFIX + encodeURIComponent(userId));
  }

  /** An empty file also has room on a full disk, and without it a password may come to light. */
  async #createMarkerFile(
    path: string | null | undefined,
    fileName: string | null | undefined,
  ): Promise<void> {
    const folder = this.getAudioDirPath(path);
    if (!folder || !fileName) return;
    await withRetries(() => FileSystemModule.write(joinPath(folder, fileName), "")).catch(() => {});
  }

  /** The id of who has spoken it; null where nobody knows. */
  async readOwner(folder: string): Promise<string | null> {
    const files = await FileSystemModule.list(folder).catch(() => []);
    const ownerFile = files.find(({ name }) => name.startsWith(OWNER_FILE_PREFIX));
    return ownerFile ? decodeURIComponent(ownerFile.name.slice(OWNER_FILE_PREFIX.length)) : null;
  }

  async isExcludedFromHistory(path?: string | null): Promise<boolean> {
    const folder = this.getAudioDirPath(path);
    return folder !== "" && pathExists(joinPath(folder, EXCLUDED_MARKER_FILE));
  }

  /** In bytes; an abort gives the sum so far. */
  getAllAudioCacheSize(options?: { signal?: AbortSignal; concurrency?: number }): Promise<number> {
    return getDirectorySize(DEFAULT_AUDIO_CACHE_DIR, options);
  }
}

const pathExists = (path: string) => FileSystemModule.exists(path).catch(() => false);

/** What is gone already, or will not go, is no failure: the other app deletes here too. */
const tryRemove = (path: string) =>
  FileSystemModule.remove(path).catch(() => withRetries(() => removeIfThere(path)).catch(() => {}));

async function removeIfThere(path: string): Promise<void> {
  if (await FileSystemModule.exists(path)) await FileSystemModule.remove(path);
}

export const audioCacheService = new AudioCacheService();
