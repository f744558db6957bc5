import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface FileShareModuleSpec extends TurboModule {
  /**
   * Resolves when the system's sheet closes, however that happens; rejects without the file.
   * Android's `FileProvider` must offer all folders of `FileSystemModule`.
   */
  share(file: { title: string; path: string }): Promise<void>;
}

/** Only the main app has it. */
export const FileShareModule = TurboModuleRegistry.get<FileShareModuleSpec>("FileShareModule");
