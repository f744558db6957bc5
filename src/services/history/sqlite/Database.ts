import {
  DatabaseModule,
  type DatabaseOptions,
  type SqlStatement,
} from "../../../foundation/native/DatabaseModule";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import type { RawValues } from "./columns";

/** This app's connection to a database file that both apps use. */
export class Database {
  readonly name: string;
  #openPromise: Promise<void> | null = null;

  constructor(private readonly options: DatabaseOptions) {
    this.name = options.name;
    fireAndForget(this.#open());
  }

  /**
   * Opens the file once. After an error, the next call tries again, because the file may have been
   * locked or the disk full.
   */
  #open(): Promise<void> {
    this.#openPromise ??= DatabaseModule.open(this.options).catch((error) => {
      this.#openPromise = null;
      throw error;
    });
    return this.#openPromise;
  }

  /**
   * Returns false if the file can't be opened, for example because a newer app version has written
   * it.
   */
  isUsable(): Promise<boolean> {
    return this.#open().then(
      () => true,
      () => false,
    );
  }

  async select([sql, values]: SqlStatement): Promise<RawValues[]> {
    await this.#open();
    return DatabaseModule.select(this.name, sql, values);
  }

  /** Runs the statements in one transaction: either all of them take effect, or none. */
  async write(...statements: SqlStatement[]): Promise<void> {
    await this.#open();
    await DatabaseModule.write(this.name, statements);
  }

  /** Copies the file, runs the statements in the copy, and returns the copy's path. */
  async exportCopy(...statements: SqlStatement[]): Promise<string> {
    await this.#open();
    return DatabaseModule.exportCopy(this.name, statements);
  }
}
