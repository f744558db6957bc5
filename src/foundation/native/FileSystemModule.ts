import { type TurboModule, TurboModuleRegistry } from "react-native";

export type FileKind = "file" | "folder" | "other";

/**
 * Absolute paths, which are the same in both apps. On Android, `documents` is in `filesDir`, and
 * the other two folders are in `cacheDir`.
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
 * All paths may begin with "file://".
 *
 * On Android, this module is written in C++, because React Native can't pass bytes from Kotlin to
 * JavaScript. React Native calls its functions on the JavaScript thread: they return an
 * `AsyncPromise` and do their work on another thread, one call after the other.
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
  /** Places the folder's contents at the root of the archive. */
  zip(folder: string, archive: string): Promise<void>;
}

export const FileSystemModule =
  TurboModuleRegistry.getEnforcing<FileSystemModuleSpec>("FileSystemModule");
