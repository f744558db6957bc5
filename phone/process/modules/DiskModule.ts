import type { DataFolder } from "../DataFolder";

/** Sets the size of the simulated phone's disk. */
export class DiskModule {
  constructor(private readonly data: DataFolder) {}

  async setSize(bytes: number) {
    this.data.disk.maxBytes = bytes;
  }
}
