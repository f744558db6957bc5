import { FileSystemModule } from "../../../../foundation/native/FileSystemModule";

/** Null until it is known. */
export type Figure = number | null;

export const inKilobytes = (bytes: Figure): string =>
  bytes === null ? "loading..." : `${(bytes / 1024).toFixed(2)}kb`;

export const inMegabytes = (bytes: Figure): string =>
  bytes === null ? "loading..." : `${(bytes / 1024 ** 2).toFixed(2)}mb`;

/** 0 without the file. */
export async function sizeOf(path: string): Promise<number> {
  if (!(await FileSystemModule.exists(path))) return 0;
  return (await FileSystemModule.stat(path)).size;
}
