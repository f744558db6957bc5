import { type TurboModule, TurboModuleRegistry } from "react-native";

export type SqlValue = string | number | null;

/** An SQL statement and the values for its "?" placeholders. */
export type SqlStatement = [sql: string, values: (SqlValue | boolean)[]];

export interface DatabaseOptions {
  /** File name of the database in the documents folder, without the extension ".db". */
  name: string;
  version: number;
  /**
   * Statements that create the tables of a new database. Migrations run only for existing
   * databases.
   */
  create: string[];
  migrations: { toVersion: number; statements: string[] }[];
}

/**
 * An SQLite database. Bundle SQLite 3.38 or newer with the app, because Android's own version has
 * no JSON functions before Android 14.
 *
 * Set `PRAGMA secure_delete = ON`, so that deleted data is overwritten. Also set
 * `PRAGMA journal_mode = TRUNCATE`, because WAL mode would leave deleted text in a second file. If
 * the other app has locked the database, a transaction must wait up to 5 seconds.
 */
export interface DatabaseModuleSpec extends TurboModule {
  /**
   * Opens the database, and creates or migrates it if necessary. Check the file's version inside
   * the transaction, because both apps may open an old file at the same time. Reject without
   * changing the file if its version is newer than `version`, or if a migration fails.
   *
   * If the file is damaged (`SQLITE_CORRUPT` or `SQLITE_NOTADB`), replace it with a new one. Use a
   * lock that both apps respect: otherwise, one app could delete the new file that the other one
   * has just created.
   */
  open(options: DatabaseOptions): Promise<void>;
  /** Runs a query. Don't cache results, because the other app may have changed the data. */
  select(
    databaseName: string,
    sql: string,
    values: SqlStatement[1],
  ): Promise<Record<string, SqlValue>[]>;
  /**
   * Runs all statements in one transaction. Resolves to the number of changed rows per statement.
   *
   * Deleted or replaced data must be overwritten in the file, because it may be text that the user
   * has dictated. Files that were created by an older version of this module may still contain
   * deleted data. Overwrite it when such a file is first opened.
   */
  write(databaseName: string, statements: SqlStatement[]): Promise<number[]>;
  /**
   * Copies the database to the temporary folder under the same name, and resolves to the copy's
   * path. The statements change only the copy. Run them, followed by `VACUUM`, before any other
   * code can read the copy, so that it doesn't expose the data that they delete.
   */
  exportCopy(databaseName: string, statements: SqlStatement[]): Promise<string>;
}

export const DatabaseModule =
  TurboModuleRegistry.getEnforcing<DatabaseModuleSpec>("DatabaseModule");
