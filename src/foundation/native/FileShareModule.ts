import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface FileShareModuleSpec extends TurboModule {
  /**
   * Opens the system's share dialog. Resolves when the dialog closes, even if the user hasn't
   * shared the file. Rejects if the file doesn't exist. On Android, configure `FileProvider` to
   * give access to all folders of `FileSystemModule`.
   */
  share(file: { title: string; path: string }): Promise<void>;
}

/** Only the main app needs this module, so it may be null in the keyboard. */
export const FileShareModule = TurboModuleRegistry.get<FileShareModuleSpec>("FileShareModule");
