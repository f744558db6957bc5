import {
  appendFileSync,
  closeSync,
  copyFileSync,
  existsSync,
  fstatSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  readSync,
  realpathSync,
  rmSync,
  type Stats,
  statSync,
} from "node:fs";
import { basename, dirname, join, resolve, sep } from "node:path";
import { zipSync } from "fflate";
import type {
  FileKind,
  FileSystemConstants,
  FileSystemModuleSpec,
} from "../../../src/foundation/native/FileSystemModule";
import { type DataFolder, writeFileAtomically } from "../DataFolder";

export class FileSystemModule implements FileSystemModuleSpec {
  constructor(private readonly data: DataFolder) {}

  getConstants(): FileSystemConstants {
    return {
      documents: this.data.getPath("documents"),
      caches: this.data.getPath("caches"),
      temporary: this.data.getPath("temporary"),
    };
  }

  async exists(path: string) {
    return existsSync(this.#resolvePath(path));
  }

  async stat(path: string) {
    const stats = statSync(this.#resolvePath(path));
    return { kind: getFileKind(stats), size: stats.size, modifiedAt: Math.round(stats.mtimeMs) };
  }

  async list(folder: string) {
    const folderPath = this.#resolvePath(folder);
    return readdirSync(folderPath).map((name) => {
      const path = join(folderPath, name);
      const stats = statSync(path);
      return {
        name,
        path,
        kind: getFileKind(stats),
        size: stats.size,
        modifiedAt: Math.round(stats.mtimeMs),
      };
    });
  }

  async makeFolder(path: string) {
    mkdirSync(this.#resolvePath(path), { recursive: true });
  }

  async copy(from: string, to: string) {
    const source = this.#resolvePath(from);
    this.data.disk.reserveSpace(statSync(source).size);
    copyFileSync(source, this.#resolvePath(to));
  }

  async remove(path: string) {
    const fullPath = this.#resolvePath(path);
    if (Object.values(this.getConstants()).includes(fullPath)) {
      throw new Error("The folders for documents, caches and temporary files cannot be deleted.");
    }
    rmSync(fullPath, { recursive: true });
  }

  async read(path: string, position = 0, length?: number) {
    const file = openSync(this.#resolvePath(path), "r");
    try {
      const availableBytes = Math.max(0, fstatSync(file).size - position);
      const bytes = new Uint8Array(
        length === undefined ? availableBytes : Math.min(length, availableBytes),
      );
      let readBytes = 0;
      while (readBytes < bytes.length) {
        const count = readSync(
          file,
          bytes,
          readBytes,
          bytes.length - readBytes,
          position + readBytes,
        );
        if (count === 0) break;
        readBytes += count;
      }
      return bytes.subarray(0, readBytes);
    } finally {
      closeSync(file);
    }
  }

  async write(path: string, content: string | Uint8Array) {
    this.data.disk.reserveSpace(content.length);
    writeFileAtomically(this.#resolvePath(path), content);
  }

  async append(path: string, content: string | Uint8Array) {
    this.data.disk.reserveSpace(content.length);
    appendFileSync(this.#resolvePath(path), content, { mode: 0o600 });
  }

  async zip(folder: string, archive: string) {
    const folderPath = this.#resolvePath(folder);
    const names = readdirSync(folderPath, { recursive: true, encoding: "utf8" });
    const files = names.filter((name) => statSync(join(folderPath, name)).isFile());
    const entries = files.map((name) => [
      name.replaceAll(sep, "/"),
      readFileSync(join(folderPath, name)),
    ]);
    await this.write(archive, zipSync(Object.fromEntries(entries)));
  }

  /**
   * Returns the absolute path. Throws if it is outside the data folder, for example because of ".."
   * or a symbolic link.
   */
  #resolvePath(path: string): string {
    const fullPath = resolve(decodeFileUrl(path));
    if (
      !isPathInFolder(this.data.path, fullPath) ||
      !isPathInFolder(realpathSync(this.data.path), resolveSymbolicLinks(fullPath))
    ) {
      throw new Error("The path is outside the simulated phone's data folder.");
    }
    return fullPath;
  }
}

function decodeFileUrl(path: string): string {
  return path.startsWith("file://") ? decodeURIComponent(path.slice("file://".length)) : path;
}

const isPathInFolder = (folder: string, path: string) => path.startsWith(folder + sep);

/** Resolves symbolic links in a path. The end of the path may not exist yet. */
function resolveSymbolicLinks(path: string): string {
  if (existsSync(path) || dirname(path) === path) return realpathSync(path);
  return join(resolveSymbolicLinks(dirname(path)), basename(path));
}

function getFileKind(stats: Stats): FileKind {
  if (stats.isFile()) return "file";
  return stats.isDirectory() ? "folder" : "other";
}
