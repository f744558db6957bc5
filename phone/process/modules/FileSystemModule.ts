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
import { type DataFolder, writeWhole } from "../DataFolder";

export class FileSystemModule implements FileSystemModuleSpec {
  constructor(private readonly data: DataFolder) {}

  getConstants(): FileSystemConstants {
    return {
      documents: this.data.in("documents"),
      caches: this.data.in("caches"),
      temporary: this.data.in("temporary"),
    };
  }

  async exists(path: string) {
    return existsSync(this.#inside(path));
  }

  async stat(path: string) {
    const stats = statSync(this.#inside(path));
    return { kind: kindOf(stats), size: stats.size, modifiedAt: Math.round(stats.mtimeMs) };
  }

  async list(folder: string) {
    const inside = this.#inside(folder);
    return readdirSync(inside).map((name) => {
      const path = join(inside, name);
      const stats = statSync(path);
      return {
        name,
        path,
        kind: kindOf(stats),
        size: stats.size,
        modifiedAt: Math.round(stats.mtimeMs),
      };
    });
  }

  async makeFolder(path: string) {
    mkdirSync(this.#inside(path), { recursive: true });
  }

  async copy(from: string, to: string) {
    const source = this.#inside(from);
    this.data.disk.take(statSync(source).size);
    copyFileSync(source, this.#inside(to));
  }

  async remove(path: string) {
    const inside = this.#inside(path);
    if (Object.values(this.getConstants()).includes(inside)) {
      throw new Error("The phone's own folders cannot be removed.");
    }
    rmSync(inside, { recursive: true });
  }

  async read(path: string, position = 0, length?: number) {
    const file = openSync(this.#inside(path), "r");
    try {
      const rest = Math.max(0, fstatSync(file).size - position);
      const bytes = new Uint8Array(length === undefined ? rest : Math.min(length, rest));
      let filled = 0;
      while (filled < bytes.length) {
        const count = readSync(file, bytes, filled, bytes.length - filled, position + filled);
        if (count === 0) break;
        filled += count;
      }
      return bytes.subarray(0, filled);
    } finally {
      closeSync(file);
    }
  }

  async write(path: string, content: string | Uint8Array) {
    this.data.disk.take(content.length);
    writeWhole(this.#inside(path), content);
  }

  async append(path: string, content: string | Uint8Array) {
    this.data.disk.take(content.length);
    appendFileSync(this.#inside(path), content, { mode: 0o600 });
  }

  async zip(folder: string, archive: string) {
    const inside = this.#inside(folder);
    const names = readdirSync(inside, { recursive: true, encoding: "utf8" });
    const files = names.filter((name) => statSync(join(inside, name)).isFile());
    const entries = files.map((name) => [
      name.replaceAll(sep, "/"),
      readFileSync(join(inside, name)),
    ]);
    await this.write(archive, zipSync(Object.fromEntries(entries)));
  }

  /** The apps reach nothing outside the data folder, by ".." or by a link neither. */
  #inside(path: string): string {
    const full = resolve(decodeFileAddress(path));
    if (!isWithin(this.data.path, full) || !isWithin(realpathSync(this.data.path), real(full))) {
      throw new Error("That path lies outside the phone's files.");
    }
    return full;
  }
}

function decodeFileAddress(path: string): string {
  return path.startsWith("file://") ? decodeURIComponent(path.slice("file://".length)) : path;
}

const isWithin = (folder: string, path: string) => path.startsWith(folder + sep);

/** The path with its links followed, as far as it exists. */
function real(path: string): string {
  if (existsSync(path) || dirname(path) === path) return realpathSync(path);
  return join(real(dirname(path)), basename(path));
}

function kindOf(stats: Stats): FileKind {
  if (stats.isFile()) return "file";
  return stats.isDirectory() ? "folder" : "other";
}
