import type { DataFolder } from "../DataFolder";

/** For the phone's own settings. */
export class DiskModule {
  constructor(private readonly data: DataFolder) {}

  async setSize(bytes: number) {
    this.data.disk.maxBytes = bytes;
  }
}
