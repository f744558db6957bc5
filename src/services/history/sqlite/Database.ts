import {
  DatabaseModule,
  type DatabaseOptions,
  type SqlStatement,
} from "../../../foundation/native/DatabaseModule";
import { runBeside } from "../../../foundation/tasks/runBeside";
import type { RawValues } from "./columns";

/** One app's way to a file that both apps use. */
export class Database {
  readonly name: string;
  readonly #opening: Promise<void>;

  constructor(options: DatabaseOptions) {
    this.name = options.name;
    this.#opening = DatabaseModule.open(options);
    runBeside(this.#opening);
  }

  /** False when a newer app has written the file, or when it could not be renewed. */
  isUsable(): Promise<boolean> {
    return this.#opening.then(
      () => true,
      () => false,
    );
  }

  async select([sql, values]: SqlStatement): Promise<RawValues[]> {
    await this.#opening;
    return DatabaseModule.select(this.name, sql, values);
  }

  /** All of the statements take effect, or none. */
  async write(...statements: SqlStatement[]): Promise<void> {
    await this.#opening;
    await DatabaseModule.write(this.name, statements);
  }
}
