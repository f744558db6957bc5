import type { FileShareModuleSpec } from "../../../src/foundation/native/FileShareModule";
import type { BackendModules, Phone } from "../Phone";
import type { SharedFile } from "../ShareSheet";

export class FileShareModule implements FileShareModuleSpec {
  constructor(
    private readonly phone: Phone,
    private readonly backendModules: BackendModules,
  ) {}

  async share(file: SharedFile) {
    const { kind } = (await this.backendModules.call("FileSystemModule", "stat", [file.path])) as {
      kind: string;
    };
    if (kind !== "file") throw new Error("Only files can be shared.");
    await this.phone.shareSheet.show(file);
  }
}
