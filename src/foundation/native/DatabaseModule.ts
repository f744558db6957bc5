import { type TurboModule, TurboModuleRegistry } from "react-native";

export type SqlValue = string | number | null;

/** Values are always handed over beside the text, one for each "?". */
export type SqlStatement = [sql: string, values: (SqlValue | boolean)[]];

export interface DatabaseOptions {
  /** The file is this name with ".db", in the documents folder. */
  name: string;
  version: number;
  /** Makes a new file in its newest form; no migration runs then. */
  create: string[];
  migrations: { toVersion: number; statements: string[] }[];
}

/**
 * SQLite 3.38 or newer, packed with the app: Android's own has no JSON functions before Android 14.
 *
 * Set `PRAGMA secure_delete = ON`, which overwrites what is removed, and `journal_mode = TRUNCATE`:
 * with WAL, removed text would stay in a second file. A transaction waits up to 5 seconds for the
 * other app.
 */
export interface DatabaseModuleSpec extends TurboModule {
  /**
   * Reads the file's version within its transaction: both apps may find an old file at once.
   * Rejects and leaves the file as it is when that is newer than `version`, or
   * when a migration fails.
   *
   * Replaces a damaged file (`SQLITE_CORRUPT` or `SQLITE_NOTADB`) with a new one. Use a lock that
   * both apps respect, so that neither deletes the other's new file.
   */
  open(options: DatabaseOptions): Promise<void>;
  /** Reads the file anew each time: the other app may have written to it. */
  select(
    databaseName: string,
    sql: string,
    values: SqlStatement[1],
  ): Promise<Record<string, SqlValue>[]>;
  /**
   * All of the statements take effect or none; answers how many rows each one changed.
   * What they remove or replace is overwritten in the file: it may be what somebody has said.
   * What was removed before a module did so goes when the file is first opened.
   */
  write(databaseName: string, statements: SqlStatement[]): Promise<number[]>;
  /**
   * Copies the file to the temporary folder, under the same name, and resolves to the copy's
   * path. The statements take effect in the copy alone, and the copy holds nothing of what
   * they remove: run them before anyone can read it, then `VACUUM`.
   */
  exportCopy(databaseName: string, statements: SqlStatement[]): Promise<string>;
}

export const DatabaseModule =
  TurboModuleRegistry.getEnforcing<DatabaseModuleSpec>("DatabaseModule");
