import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";

/** What the phone's files may take together. Beyond it every write fails, as on a real phone. */
export class DiskQuota {
  #maxBytes = Number.POSITIVE_INFINITY;
  /** Deleted files count only from the next look on. */
  #freeBytes = 0;

  constructor(private readonly folder: string) {}

  set maxBytes(bytes: number) {
    this.#maxBytes = bytes;
    this.#freeBytes = 0;
  }

  /** Before each write. */
  reserve(bytes: number): void {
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
    // The other app may just have removed it.
    size += statSync(join(entry.parentPath, entry.name), { throwIfNoEntry: false })?.size ?? 0;
  }
  return size;
}
