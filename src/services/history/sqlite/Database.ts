import {
  DatabaseModule,
  type DatabaseOptions,
  type SqlStatement,
} from "../../../foundation/native/DatabaseModule";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import type { RawValues } from "./columns";

/** This app's connection to a SQLite database that the keyboard and the main app share. */
export class Database {
  readonly name: string;
  #openPromise: Promise<void> | null = null;

  constructor(private readonly options: DatabaseOptions) {
    this.name = options.name;
    fireAndForget(this.#ensureOpen());
  }

  /**
   * Opens the database on the first call. If that fails, the next call tries again, because the
   * file may only have been locked or the disk full.
   */
  #ensureOpen(): Promise<void> {
    this.#openPromise ??= DatabaseModule.open(this.options).catch((error) => {
      this.#openPromise = null;
      throw error;
    });
    return this.#openPromise;
  }

  /**
   * Returns false if the database can't be opened, for example because it was written by a newer
   * app version.
   */
  isUsable(): Promise<boolean> {
    return this.#ensureOpen().then(
      () => true,
      () => false,
    );
  }

  async select([sql, values]: SqlStatement): Promise<RawValues[]> {
    await this.#ensureOpen();
    return DatabaseModule.select(this.name, sql, values);
  }

  /** Runs all statements in a single transaction. */
  async write(...statements: SqlStatement[]): Promise<void> {
    await this.#ensureOpen();
    await DatabaseModule.write(this.name, statements);
  }

  /** Copies the database file, runs the statements on the copy, and returns the copy's path. */
  async exportCopy(...statements: SqlStatement[]): Promise<string> {
    await this.#ensureOpen();
    return DatabaseModule.exportCopy(this.name, statements);
  }
}
