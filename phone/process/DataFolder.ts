import { randomUUID } from "node:crypto";
import {
  accessSync,
  chmodSync,
  constants,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { join, resolve } from "node:path";
import { Sqlite } from "../../server/Sqlite";
import type { StoreName } from "../../src/foundation/native/stored/StoredValues";
import { Disk } from "./Disk";
import { isDiskFull, StartError } from "./StartError";

const STORES: StoreName[] = ["shared", "local"];

const FOLDERS = ["storage/shared", "storage/local", "documents", "caches", "temporary"];

/** Everything the phone keeps: stored values, documents, caches. */
export class DataFolder {
  readonly path: string;
  readonly disk: Disk;
  readonly deviceId: string;
  readonly #values: Record<StoreName, Map<string, unknown>> = {
    shared: new Map(),
    local: new Map(),
  };

  #lock?: Sqlite;

  constructor(path: string) {
    this.path = resolve(path);
    this.disk = new Disk(this.path);
    try {
      this.#refuseForeign();
      this.#makeFolders();
      // It holds the sign-in tokens.
      chmodSync(this.path, 0o700);
      accessSync(this.path, constants.W_OK);
    } catch (error) {
      if (error instanceof StartError || isDiskFull(error)) throw error;
      throw new StartError(
        `The phone cannot write to its data folder ${this.path} (${(error as NodeJS.ErrnoException).code}). Make it writable, or remove it.`,
      );
    }
    for (const store of STORES) this.#load(store);
    this.deviceId = this.#ownDeviceId();
  }

  /**
   * Keeps the folder for this process: another phone would go on with values that
   * are no longer true. The lock ends with the process, however that ends. `address` is
   * where this phone can be opened.
   */
  lock(address: string): void {
    this.#lock = new Sqlite(this.in("in-use"), { timeout: 0 });
    try {
      this.#lock.pragma("journal_mode = MEMORY");
      this.#lock.exec("BEGIN EXCLUSIVE");
    } catch (error) {
      if ((error as { code?: string }).code !== "SQLITE_BUSY") throw error;
      const running = existsSync(this.in("address"))
        ? readFileSync(this.in("address"), "utf8")
        : "";
      throw new StartError(
        `This phone is running already: ${running}\nA second one needs a folder and a port of its own: PHONE_DATA=/some/folder PORT=4501 npm start`,
      );
    }
    writeWhole(this.in("address"), address);
  }

  /** Whoever has it meets Talvoran for the first time. */
  get isNewcomers(): boolean {
    return existsSync(this.in("newcomer"));
  }

  /** Only the device itself stays the same. */
  empty(forNewcomer = false): void {
    for (const name of FOLDERS) rmSync(this.in(name), { recursive: true, force: true });
    for (const store of STORES) this.#values[store].clear();
    this.#makeFolders();
    if (forNewcomer) writeWhole(this.in("newcomer"), "");
    else rmSync(this.in("newcomer"), { force: true });
  }

  in(...names: string[]): string {
    return join(this.path, ...names);
  }

  get(store: StoreName, key: string): unknown {
    return this.#values[store].get(key) ?? null;
  }

  /** The value is on disk when this returns. */
  set(store: StoreName, key: string, value: unknown): void {
    const text = JSON.stringify(value ?? null);
    this.disk.take(text.length);
    writeWhole(this.#file(store, key), text);
    // What a reader gets is what it would get after a restart.
    this.#values[store].set(key, JSON.parse(text));
  }

  remove(store: StoreName, key: string): void {
    rmSync(this.#file(store, key), { force: true });
    this.#values[store].delete(key);
  }

  /** In somebody's home, the phone would shut out others and later erase their documents. */
  #refuseForeign(): void {
    const content = existsSync(this.path) ? readdirSync(this.path) : [];
    const isOurs = content.includes("storage") || content.includes("device-id");
    if (isOurs || content.length === 0) return;
    throw new StartError(
      `The phone needs a folder of its own for its data, and ${this.path} holds other things.`,
    );
  }

  #makeFolders(): void {
    for (const name of FOLDERS) mkdirSync(this.in(name), { recursive: true });
  }

  #file(store: StoreName, key: string): string {
    return this.in("storage", store, `${encodeURIComponent(key)}.json`);
  }

  #load(store: StoreName): void {
    const folder = this.in("storage", store);
    for (const name of readdirSync(folder)) {
      if (!name.endsWith(".json")) continue;
      try {
        const value: unknown = JSON.parse(readFileSync(join(folder, name), "utf8"));
        this.#values[store].set(decodeURIComponent(name.slice(0, -".json".length)), value);
      } catch {
        throw new StartError(
          `The phone's data is damaged: ${join(folder, name)} cannot be read. Remove that file, or the whole folder ${this.path} to start afresh.`,
        );
      }
    }
  }

  #ownDeviceId(): string {
    const file = this.in("device-id");
    if (!existsSync(file)) writeWhole(file, randomUUID());
    return readFileSync(file, "utf8");
  }
}

let written = 0;

/** Written aside and renamed, so that a crash leaves the old or the new content. */
export function writeWhole(file: string, content: string | Uint8Array): void {
  const aside = `${file}.${process.pid}-${written++}.part`;
  try {
    writeFileSync(aside, content, { mode: 0o600 });
  } catch (error) {
    // On a full disk, half a file would take the last of the room.
    rmSync(aside, { force: true });
    throw error;
  }
  renameSync(aside, file);
}
