import {
  DatabaseModule,
  type DatabaseOptions,
  type SqlStatement,
} from "../../../foundation/native/DatabaseModule";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import type { RawValues } from "./columns";

/** One app's way to a file that both apps use. */
export class Database {
  readonly name: string;
  #openPromise: Promise<void> | null = null;

  constructor(private readonly options: DatabaseOptions) {
    this.name = options.name;
    fireAndForget(this.#open());
  }

  /** A file that was locked, or a disk that was full, may be all right when the next one asks. */
  #open(): Promise<void> {
    this.#openPromise ??= DatabaseModule.open(this.options).catch((error) => {
      this.#openPromise = null;
      throw error;
    });
    return this.#openPromise;
  }

  /** False when a newer app has written the file, or when it cannot be opened now. */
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

  /** All of the statements take effect, or none. */
  async write(...statements: SqlStatement[]): Promise<void> {
    await this.#open();
    await DatabaseModule.write(this.name, statements);
  }

  /** Resolves to the path of a copy in which the statements have taken effect. */
  async exportCopy(...statements: SqlStatement[]): Promise<string> {
    await this.#open();
    return DatabaseModule.exportCopy(this.name, statements);
  }
}
