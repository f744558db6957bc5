import { type TurboModule, TurboModuleRegistry } from "react-native";

export type SqlValue = string | number | null;

/** An SQL statement. Its values are always passed separately, one for each "?". */
export type SqlStatement = [sql: string, values: (SqlValue | boolean)[]];

export interface DatabaseOptions {
  /** Name of the file in the documents folder, without its extension ".db". */
  name: string;
  version: number;
  /** Statements that create a new file in the current version. No migration runs for a new file. */
  create: string[];
  migrations: { toVersion: number; statements: string[] }[];
}

/**
 * SQLite 3.38 or newer, packed with the app, because Android's own version has no JSON functions
 * before Android 14.
 *
 * Set `PRAGMA secure_delete = ON`, which overwrites deleted data, and `journal_mode = TRUNCATE`,
 * because WAL would keep deleted text in a second file. A transaction waits up to 5 seconds for the
 * other app.
 */
export interface DatabaseModuleSpec extends TurboModule {
  /**
   * Reads the file's version within the transaction, because both apps may open an old file at the
   * same time. Rejects and leaves the file as it is if its version is newer than `version`, or if a
   * migration fails.
   *
   * Replaces a damaged file (`SQLITE_CORRUPT` or `SQLITE_NOTADB`) with a new one. Use a lock that
   * both apps respect, so that neither deletes the other's new file.
   */
  open(options: DatabaseOptions): Promise<void>;
  /** Reads the file again for each call, because the other app may have changed it. */
  select(
    databaseName: string,
    sql: string,
    values: SqlStatement[1],
  ): Promise<Record<string, SqlValue>[]>;
  /**
   * Applies either all statements or none. Resolves to the number of rows that each statement has
   * changed.
   *
   * Data that is deleted or replaced must be overwritten in the file, because it may be text that
   * the user has dictated. A file from an older version of the module may still contain deleted
   * data, which must be overwritten when the file is first opened.
   */
  write(databaseName: string, statements: SqlStatement[]): Promise<number[]>;
  /**
   * Copies the file to the temporary folder under the same name, and resolves to the path of the
   * copy. The statements change only the copy, which must not contain anything that they delete:
   * run them before other code can read the copy, then run `VACUUM`.
   */
  exportCopy(databaseName: string, statements: SqlStatement[]): Promise<string>;
}

export const DatabaseModule =
  TurboModuleRegistry.getEnforcing<DatabaseModuleSpec>("DatabaseModule");
