import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";

/** A number that is loaded asynchronously. Null while it is loading. */
export type LoadableNumber = number | null;

export const formatKilobytes = (bytes: LoadableNumber): string =>
  bytes === null ? "loading..." : `${(bytes / 1024).toFixed(2)}kb`;

export const formatMegabytes = (bytes: LoadableNumber): string =>
  bytes === null ? "loading..." : `${(bytes / 1024 ** 2).toFixed(2)}mb`;

/** Returns the size of a file in bytes, or 0 if the file doesn't exist. */
export async function getFileSize(path: string): Promise<number> {
  if (!(await FileSystemModule.exists(path))) return 0;
  return (await FileSystemModule.stat(path)).size;
}
