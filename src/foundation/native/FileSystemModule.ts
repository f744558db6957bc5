import { type TurboModule, TurboModuleRegistry } from "react-native";

export type FileKind = "file" | "folder" | "other";

/**
 * Absolute paths of the app's folders. Both apps share these folders. On Android, `documents` is
 * inside `filesDir`, and the other two are inside `cacheDir`.
 */
export interface FileSystemConstants extends Record<string, unknown> {
  documents: string;
  caches: string;
  temporary: string;
}

export interface FileStat {
  kind: FileKind;
  size: number;
  modifiedAt: number;
}

/**
 * Reads and writes files. All paths may begin with "file://".
 *
 * On Android, this module is written in C++, because React Native can't pass bytes from Kotlin to
 * JavaScript. React Native calls the functions on the JavaScript thread. So each function returns
 * an `AsyncPromise` and does its work on another thread, where calls run one after another.
 */
export interface FileSystemModuleSpec extends TurboModule {
  getConstants(): FileSystemConstants;
  exists(path: string): Promise<boolean>;
  stat(path: string): Promise<FileStat>;
  list(folder: string): Promise<(FileStat & { name: string; path: string })[]>;
  makeFolder(path: string): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  /** Deletes a file, or a folder with all its contents. */
  remove(path: string): Promise<void>;
  read(path: string, position?: number, length?: number): Promise<Uint8Array>;
  write(path: string, content: string | Uint8Array): Promise<void>;
  append(path: string, content: string | Uint8Array): Promise<void>;
  /** Creates a ZIP archive with the contents of the folder at its root. */
  zip(folder: string, archive: string): Promise<void>;
}

export const FileSystemModule =
  TurboModuleRegistry.getEnforcing<FileSystemModuleSpec>("FileSystemModule");
