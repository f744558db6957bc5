import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";

/** Null until it is known. */
export type AsyncNumber = number | null;

export const formatKilobytes = (bytes: AsyncNumber): string =>
  bytes === null ? "loading..." : `${(bytes / 1024).toFixed(2)}kb`;

export const formatMegabytes = (bytes: AsyncNumber): string =>
  bytes === null ? "loading..." : `${(bytes / 1024 ** 2).toFixed(2)}mb`;

/** 0 without the file. */
export async function getFileSize(path: string): Promise<number> {
  if (!(await FileSystemModule.exists(path))) return 0;
  return (await FileSystemModule.stat(path)).size;
}
