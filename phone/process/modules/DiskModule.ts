import type { DataFolder } from "../DataFolder";

/** Applies the disk size from the simulator's settings. */
export class DiskModule {
  constructor(private readonly data: DataFolder) {}

  async setSize(bytes: number) {
    this.data.disk.maxBytes = bytes;
  }
}
