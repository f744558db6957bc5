import { getDirectorySize } from "../../../foundation/files/getDirectorySize";
import { DEFAULT_AUDIO_CACHE_DIR, joinPath } from "../../../foundation/files/paths";
import { FileSystemModule } from "../../../foundation/native/FileSystemModule";
import { withRetries } from "../../../foundation/tasks/withRetries";
import { findAudioFile } from "./findAudioFile";

const EXCLUDED_FROM_HISTORY_FILE = "unkept";
const OWNER_FILE_PREFIX = "of-";
/**
 * The maximum number of recordings to delete in parallel. With more, a recording that starts at the
 * same time would have to wait for all deletions.
 */
const MAX_PARALLEL_DELETIONS = 20;

/**
 * Manages the audio files of the keyboard and the main app. Each recording has its own folder with
 * the full recording and its clips.
 */
export class AudioCacheService {
  /**
   * Returns the folder of the recording that `path` belongs to, or "" if `path` is invalid. Ignores
   * everything before "/audio/", because the keyboard and the main app may have different base
   * folders.
   */
  getAudioDirPath(path?: string | null): string {
    const [, name] = /\/audio\/([^/]*)/.exec(path ?? "") ?? [];
    return name && name !== "." && name !== ".." ? joinPath(DEFAULT_AUDIO_CACHE_DIR, name) : "";
  }

  async clearAudioCache(path?: string | null): Promise<void> {
    const folder = this.getAudioDirPath(path);
    if (!folder || (await tryRemovePath(folder))) return;
    // The files couldn't be deleted, so exclude the recording from the history. Otherwise,
    // `recoverRecordings` would add it again.
    await this.excludeFromHistory(path);
  }

  async clearAudioCaches(paths: readonly (string | null)[]): Promise<void> {
    for (let start = 0; start < paths.length; start += MAX_PARALLEL_DELETIONS) {
      const batch = paths.slice(start, start + MAX_PARALLEL_DELETIONS);
      await Promise.all(batch.map((path) => this.clearAudioCache(path)));
    }
  }

  /**
   * Deletes a recording's clips. If the full recording exists as an Ogg file, its WAV file is
   * deleted, too. Returns false if `path` is empty.
   */
  async clearAudioClipFiles(path?: string | null): Promise<false | undefined> {
    if (!path) return false;
    const folder = this.getAudioDirPath(path);
    if (!folder) return undefined;
    await tryRemovePath(joinPath(folder, "clips_wav"));
    await tryRemovePath(joinPath(folder, "clips_ogg"));
    const wavPath = joinPath(folder, "record_audio.wav");
    if ((await findAudioFile(wavPath))?.kind === "ogg") await tryRemovePath(wavPath);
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
   * Marks a recording that must not appear in the history. Its files are deleted as soon as the
   * dictation no longer needs them, or later by `recoverRecordings`.
   */
  excludeFromHistory(path?: string | null): Promise<void> {
    return this.#createMarkerFile(path, EXCLUDED_FROM_HISTORY_FILE);
  }

  /**
   * Stores the ID of the user who made the recording. `recoverRecordings` needs this ID if the app
   * is killed before the history row is saved.
   */
  markRecordingOwner(path?: string | null, userId?: string | null): Promise<void> {
    return this.#createMarkerFile(path, userId && OWNER_FILE_PREFIX + encodeURIComponent(userId));
  }

  /**
   * Creates an empty marker file. Empty files can be created even if the disk is full. Retries
   * after errors, because without its marker, a dictated password could appear in the history.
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
  async readRecordingOwner(folder: string): Promise<string | null> {
    const files = await FileSystemModule.list(folder).catch(() => []);
    const ownerFile = files.find(({ name }) => name.startsWith(OWNER_FILE_PREFIX));
    return ownerFile ? decodeURIComponent(ownerFile.name.slice(OWNER_FILE_PREFIX.length)) : null;
  }

  async isExcludedFromHistory(path?: string | null): Promise<boolean> {
    const folder = this.getAudioDirPath(path);
    return folder !== "" && pathExists(joinPath(folder, EXCLUDED_FROM_HISTORY_FILE));
  }

  /**
   * Returns the total size of all recordings in bytes. If `signal` is aborted, returns the size
   * counted so far.
   */
  getAllAudioCacheSize(options?: { signal?: AbortSignal; concurrency?: number }): Promise<number> {
    return getDirectorySize(DEFAULT_AUDIO_CACHE_DIR, options);
  }
}

const pathExists = (path: string) => FileSystemModule.exists(path).catch(() => false);

/**
 * Deletes a file or folder. Returns false if it can't be deleted. Returns true if it no longer
 * exists, because the keyboard and the main app may delete the same recording at the same time.
 */
const tryRemovePath = (path: string): Promise<boolean> =>
  FileSystemModule.remove(path)
    .catch(() => withRetries(() => removeIfExists(path)))
    .then(
      () => true,
      () => false,
    );

async function removeIfExists(path: string): Promise<void> {
  if (await FileSystemModule.exists(path)) await FileSystemModule.remove(path);
}

export const audioCacheService = new AudioCacheService();
