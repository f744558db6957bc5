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
import { DiskQuota } from "./DiskQuota";
import { isDiskFullError, StartupError } from "./StartupError";

const STORE_NAMES: StoreName[] = ["shared", "local"];

const SUBFOLDERS = ["storage/shared", "storage/local", "documents", "caches", "temporary"];

/** Everything the phone keeps: stored values, documents, caches. */
export class DataFolder {
  readonly path: string;
  readonly disk: DiskQuota;
  readonly deviceId: string;
  readonly #values: Record<StoreName, Map<string, unknown>> = {
    shared: new Map(),
    local: new Map(),
  };

  #lock?: Sqlite;

  constructor(path: string) {
    this.path = resolve(path);
    this.disk = new DiskQuota(this.path);
    try {
      this.#requirePhoneFolder();
      this.#createFolders();
      // It holds the sign-in tokens.
      chmodSync(this.path, 0o700);
      accessSync(this.path, constants.W_OK);
    } catch (error) {
      if (error instanceof StartupError || isDiskFullError(error)) throw error;
      throw new StartupError(
        `The phone cannot write to its data folder ${this.path} (${(error as NodeJS.ErrnoException).code}). Make it writable, or remove it.`,
      );
    }
    for (const store of STORE_NAMES) this.#loadStore(store);
    this.deviceId = this.#loadDeviceId();
  }

  /**
   * Keeps the folder for this process: another phone would go on with values that
   * are no longer true. The lock ends with the process, however that ends. `address` is
   * where this phone can be opened.
   */
  lock(address: string): void {
    this.#lock = new Sqlite(this.getPath("in-use"), { timeout: 0 });
    try {
      this.#lock.pragma("journal_mode = MEMORY");
      this.#lock.exec("BEGIN EXCLUSIVE");
    } catch (error) {
      if ((error as { code?: string }).code !== "SQLITE_BUSY") throw error;
      const runningAddress = existsSync(this.getPath("address"))
        ? readFileSync(this.getPath("address"), "utf8")
        : "";
      throw new StartupError(
        `This phone is running already: ${runningAddress}\nA second one needs a folder and a port of its own: PHONE_DATA_DIR=/some/folder PORT=4501 npm start`,
      );
    }
    writeFileAtomically(this.getPath("address"), address);
  }

  /** Whoever has it meets Talvoran for the first time. */
  get isForNewUser(): boolean {
    return existsSync(this.getPath("newcomer"));
  }

  /** Only the device itself stays the same. */
  clear(forNewUser = false): void {
    for (const name of SUBFOLDERS) rmSync(this.getPath(name), { recursive: true, force: true });
    for (const store of STORE_NAMES) this.#values[store].clear();
    this.#createFolders();
    if (forNewUser) writeFileAtomically(this.getPath("newcomer"), "");
    else rmSync(this.getPath("newcomer"), { force: true });
  }

  getPath(...names: string[]): string {
    return join(this.path, ...names);
  }

  get(store: StoreName, key: string): unknown {
    return this.#values[store].get(key) ?? null;
  }

  /** The value is on disk when this returns. */
  set(store: StoreName, key: string, value: unknown): void {
    const json = JSON.stringify(value ?? null);
    this.disk.reserve(json.length);
    writeFileAtomically(this.#getValuePath(store, key), json);
    // What a reader gets is what it would get after a restart.
    this.#values[store].set(key, JSON.parse(json));
  }

  remove(store: StoreName, key: string): void {
    rmSync(this.#getValuePath(store, key), { force: true });
    this.#values[store].delete(key);
  }

  /** In somebody's home, the phone would shut out others and later erase their documents. */
  #requirePhoneFolder(): void {
    const fileNames = existsSync(this.path) ? readdirSync(this.path) : [];
    const isPhoneFolder = fileNames.includes("storage") || fileNames.includes("device-id");
    if (isPhoneFolder || fileNames.length === 0) return;
    throw new StartupError(
      `The phone needs a folder of its own for its data, and ${this.path} holds other things.`,
    );
  }

  #createFolders(): void {
    for (const name of SUBFOLDERS) mkdirSync(this.getPath(name), { recursive: true });
  }

  #getValuePath(store: StoreName, key: string): string {
    return this.getPath("storage", store, `${encodeURIComponent(key)}.json`);
  }

  #loadStore(store: StoreName): void {
    const folder = this.getPath("storage", store);
    for (const name of readdirSync(folder)) {
      if (!name.endsWith(".json")) continue;
      try {
        const value: unknown = JSON.parse(readFileSync(join(folder, name), "utf8"));
        this.#values[store].set(decodeURIComponent(name.slice(0, -".json".length)), value);
      } catch {
        throw new StartupError(
          `The phone's data is damaged: ${join(folder, name)} cannot be read. Remove that file, or the whole folder ${this.path} to start afresh.`,
        );
      }
    }
  }

  #loadDeviceId(): string {
    const file = this.getPath("device-id");
    if (!existsSync(file)) writeFileAtomically(file, randomUUID());
    return readFileSync(file, "utf8");
  }
}

let temporaryFileCount = 0;

/** Written aside and renamed, so that a crash leaves the old or the new content. */
export function writeFileAtomically(file: string, content: string | Uint8Array): void {
  const temporaryFile = `${file}.${process.pid}-${temporaryFileCount++}.part`;
  try {
    writeFileSync(temporaryFile, content, { mode: 0o600 });
  } catch (error) {
    // On a full disk, half a file would take the last of the room.
    rmSync(temporaryFile, { force: true });
    throw error;
  }
  renameSync(temporaryFile, file);
}
