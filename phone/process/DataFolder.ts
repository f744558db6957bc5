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

/**
 * The folder with all data of the simulated phone: the apps' stored values, documents and caches.
 */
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
      this.#requireEmptyOrPhoneFolder();
      this.#createFolders();
      // Restrict access to the current user, because the folder contains session tokens.
      chmodSync(this.path, 0o700);
      accessSync(this.path, constants.W_OK);
    } catch (error) {
      if (error instanceof StartupError || isDiskFullError(error)) throw error;
      throw new StartupError(
        `The phone simulator cannot write to its data folder ${this.path} (${(error as NodeJS.ErrnoException).code}). Make the folder writable, or delete it.`,
      );
    }
    for (const store of STORE_NAMES) this.#loadStore(store);
    this.deviceId = this.#loadDeviceId();
  }

  /**
   * Locks the folder for this process, because a second simulator with the same folder would use
   * stale values. The lock ends with the process, even after a crash. `address` is this simulator's
   * URL, for the error message of a second simulator.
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
        `This phone simulator is already running: ${runningAddress}\nTo start a second one, give it its own data folder and port: PHONE_DATA_DIR=/some/folder PORT=4501 npm start`,
      );
    }
    writeFileAtomically(this.getPath("address"), address);
  }

  /** Whether the phone was reset for a new user. Such a phone starts without the demo account. */
  get isForNewUser(): boolean {
    return existsSync(this.getPath("newcomer"));
  }

  /** Deletes everything that the apps have stored. The device ID stays the same. */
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

  /**
   * Writes the value to disk before returning, so that the value isn't lost if the process is
   * killed.
   */
  set(store: StoreName, key: string, value: unknown): void {
    const json = JSON.stringify(value ?? null);
    this.disk.reserveSpace(json.length);
    writeFileAtomically(this.#getValuePath(store, key), json);
    // Store the parsed JSON, so that `get()` returns the same value now as after a restart.
    this.#values[store].set(key, JSON.parse(json));
  }

  remove(store: StoreName, key: string): void {
    rmSync(this.#getValuePath(store, key), { force: true });
    this.#values[store].delete(key);
  }

  /**
   * Throws if the folder contains files but no phone data. In the user's home folder, for example,
   * resetting the phone would delete the user's documents.
   */
  #requireEmptyOrPhoneFolder(): void {
    const fileNames = existsSync(this.path) ? readdirSync(this.path) : [];
    const isPhoneFolder = fileNames.includes("storage") || fileNames.includes("device-id");
    if (isPhoneFolder || fileNames.length === 0) return;
    throw new StartupError(
      `The phone simulator needs its own data folder, but ${this.path} contains other files.`,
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
          `The phone simulator's data is damaged: ${join(folder, name)} cannot be read. Delete this file, or delete the whole folder ${this.path} to start with a new phone.`,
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

/**
 * Writes to a temporary file and renames it, so that a crash leaves either the old or the new
 * content.
 */
export function writeFileAtomically(file: string, content: string | Uint8Array): void {
  const temporaryFile = `${file}.${process.pid}-${temporaryFileCount++}.part`;
  try {
    writeFileSync(temporaryFile, content, { mode: 0o600 });
  } catch (error) {
    // Delete the incomplete file, because it would take up the remaining space on a full disk.
    rmSync(temporaryFile, { force: true });
    throw error;
  }
  renameSync(temporaryFile, file);
}
