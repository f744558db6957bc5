import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";

/** What the phone's files may take together. Beyond it every write fails, as on a real phone. */
export class Disk {
  #size = Number.POSITIVE_INFINITY;
  /** Deleted files count only from the next look on. */
  #free = 0;

  constructor(private readonly folder: string) {}

  set size(bytes: number) {
    this.#size = bytes;
    this.#free = 0;
  }

  /** Before each write. */
  take(bytes: number): void {
    this.#free -= bytes;
    if (this.#free >= 0 || this.#size === Number.POSITIVE_INFINITY) return;
    this.#free = this.#size - sizeOf(this.folder) - bytes;
    if (this.#free >= 0) return;
    this.#free = 0;
    throw new Error("ENOSPC: no space left on the phone");
  }
}

function sizeOf(folder: string): number {
  let size = 0;
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    // The other app may just have removed it.
    size += statSync(join(entry.parentPath, entry.name), { throwIfNoEntry: false })?.size ?? 0;
  }
  return size;
}
