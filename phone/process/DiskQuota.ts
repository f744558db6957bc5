import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";

/**
 * Limits the total size of the simulated phone's files. Writes that would exceed the limit fail, as
 * on a full disk.
 */
export class DiskQuota {
  #maxBytes = Number.POSITIVE_INFINITY;
  /**
   * Estimated free space in bytes. When it runs out, the folder is measured again, because files
   * may have been deleted.
   */
  #freeBytes = 0;

  constructor(private readonly folder: string) {}

  set maxBytes(bytes: number) {
    this.#maxBytes = bytes;
    this.#freeBytes = 0;
  }

  /**
   * Reserves space for a write. Throws if there is not enough. Must be called for each write that
   * needs space.
   */
  reserveSpace(bytes: number): void {
    this.#freeBytes -= bytes;
    if (this.#freeBytes >= 0 || this.#maxBytes === Number.POSITIVE_INFINITY) return;
    this.#freeBytes = this.#maxBytes - getFolderSize(this.folder) - bytes;
    if (this.#freeBytes >= 0) return;
    this.#freeBytes = 0;
    throw new Error("ENOSPC: no space left on the phone");
  }
}

function getFolderSize(folder: string): number {
  let size = 0;
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    // An app may have deleted the file since the folder was listed.
    size += statSync(join(entry.parentPath, entry.name), { throwIfNoEntry: false })?.size ?? 0;
  }
  return size;
}
