import { getDirectorySize } from "../../../foundation/files/getDirectorySize";
import { DEFAULT_AUDIO_CACHE_DIR, joinPath } from "../../../foundation/files/paths";
import { FileSystemModule } from "../../../foundation/native/FileSystemModule";
import { withRetries } from "../../../foundation/tasks/withRetries";
import { findAudioFile } from "./findAudioFile";

const EXCLUDED_MARKER_FILE = "unkept";
const OWNER_FILE_PREFIX = "of-";
/**
 * Limits simultaneous deletions. Otherwise, a recording that starts in the meantime would have to
 * wait until all of them are done.
 */
const MAX_PARALLEL_DELETIONS = 20;

/**
 * Manages the stored recordings of both apps. Each recording has a folder that contains the full
 * recording and its clips.
 */
export class AudioCacheService {
  /**
   * Returns the folder of the recording that a path belongs to, or "" if there is none. Only the
   * part after "/audio/" matters, because the path may have been stored by the other app.
   */
  getAudioDirPath(path?: string | null): string {
    const [, name] = /\/audio\/([^/]*)/.exec(path ?? "") ?? [];
    return name && name !== "." && name !== ".." ? joinPath(DEFAULT_AUDIO_CACHE_DIR, name) : "";
  }

  async clearAudioCache(path?: string | null): Promise<void> {
    const folder = this.getAudioDirPath(path);
    if (!folder || (await tryRemove(folder))) return;
    // Without its row, the recording would return to the history as an interrupted dictation.
    await this.excludeFromHistory(path);
  }

  async clearAudioCaches(paths: readonly (string | null)[]): Promise<void> {
    for (let start = 0; start < paths.length; start += MAX_PARALLEL_DELETIONS) {
      const batch = paths.slice(start, start + MAX_PARALLEL_DELETIONS);
      await Promise.all(batch.map((path) => this.clearAudioCache(path)));
    }
  }

  /**
   * Deletes the clips, and also the full recording's WAV file if there is an Ogg file. Returns
   * false if the path is empty.
   */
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

  /** Returns the folders of all recordings, newest first. */
  async listRecordings(): Promise<{ path: string; modifiedAt: number }[]> {
    if (!(await pathExists(DEFAULT_AUDIO_CACHE_DIR))) return [];
    const folders = await FileSystemModule.list(DEFAULT_AUDIO_CACHE_DIR);
    return folders
      .map(({ path, modifiedAt }) => ({ path: joinPath(path), modifiedAt: modifiedAt || 0 }))
      .sort((a, b) => b.modifiedAt - a.modifiedAt);
  }

  /**
   * Marks a recording that must not get a history row. Its files are deleted when its dictation is
   * over or, if the app is killed before that, by `recoverRecordings`.
   */
  excludeFromHistory(path?: string | null): Promise<void> {
    return this.#createMarkerFile(path, EXCLUDED_MARKER_FILE);
  }

  /**
   * Stores who made the recording. If the app is killed before the history row is written,
   * `recoverRecordings` creates the row for this user.
   */
  markOwner(path?: string | null, userId?: string | null): Promise<void> {
    return this.#createMarkerFile(path, userId && OWNER_FILE_PREFIX + encodeURIComponent(userId));
  }

  /**
   * Creates an empty file, because that works even on a full disk. It retries after errors: without
   * the marker, a dictated password could appear in the history.
   */
  async #createMarkerFile(
    path: string | null | undefined,
    fileName: string | null | undefined,
  ): Promise<void> {
    const folder = this.getAudioDirPath(path);
    if (!folder || !fileName) return;
    await withRetries(() => FileSystemModule.write(joinPath(folder, fileName), "")).catch(() => {});
  }

  /** Returns the ID of the user who made the recording, or null if it is unknown. */
  async readOwner(folder: string): Promise<string | null> {
    const files = await FileSystemModule.list(folder).catch(() => []);
    const ownerFile = files.find(({ name }) => name.startsWith(OWNER_FILE_PREFIX));
    return ownerFile ? decodeURIComponent(ownerFile.name.slice(OWNER_FILE_PREFIX.length)) : null;
  }

  async isExcludedFromHistory(path?: string | null): Promise<boolean> {
    const folder = this.getAudioDirPath(path);
    return folder !== "" && pathExists(joinPath(folder, EXCLUDED_MARKER_FILE));
  }

  /** Returns the size of all recordings in bytes, or the sum so far if it is aborted. */
  getAllAudioCacheSize(options?: { signal?: AbortSignal; concurrency?: number }): Promise<number> {
    return getDirectorySize(DEFAULT_AUDIO_CACHE_DIR, options);
  }
}

const pathExists = (path: string) => FileSystemModule.exists(path).catch(() => false);

/**
 * Deletes a file or folder, and returns false if it can't be deleted. The first attempt also fails
 * if the other app has just deleted the recording; the retries check whether there is anything left
 * to delete.
 */
const tryRemove = (path: string): Promise<boolean> =>
  FileSystemModule.remove(path)
    .catch(() => withRetries(() => removeIfThere(path)))
    .then(
      () => true,
      () => false,
    );

async function removeIfThere(path: string): Promise<void> {
  if (await FileSystemModule.exists(path)) await FileSystemModule.remove(path);
}

export const audioCacheService = new AudioCacheService();
