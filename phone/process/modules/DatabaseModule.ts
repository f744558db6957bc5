import type { Statement } from "better-sqlite3";
import { Sqlite } from "../../../server/Sqlite";
import type {
  DatabaseModuleSpec,
  DatabaseOptions,
  SqlStatement,
  SqlValue,
} from "../../../src/foundation/native/DatabaseModule";
import { type DataFolder, writeWhole } from "../DataFolder";

/** Strings and names in quotes, and comments: what stands in them is no command. */
const QUOTED = /'[^']*'|"[^"]*"|`[^`]*`|\[[^\]]*\]|--[^\n]*|\/\*[\s\S]*?(?:\*\/|$)/g;
const REACHES_OTHER_FILES = /(?:^|;)\s*(?:EXPLAIN\s+)?(?:ATTACH|VACUUM)\b/i;

/** Stands in the head of a file in which everything that was deleted has been overwritten. */
const OVERWRITTEN = 1;

/** How long one app waits for the other to finish writing. */
const BUSY_MILLISECONDS = 5000;

export class DatabaseModule implements DatabaseModuleSpec {
  readonly #open = new Map<string, Sqlite>();

  constructor(private readonly data: DataFolder) {}

  async open({ name, version, create, migrations }: DatabaseOptions) {
    if (!/^\w+$/.test(name)) throw new Error(`"${name}" is no name for a database.`);
    if (this.#open.has(name)) return;
    for (const sql of [...create, ...migrations.flatMap((each) => each.statements)]) inside(sql);
    const file = new Sqlite(this.data.in("documents", `${name}.db`), {
      timeout: BUSY_MILLISECONDS,
    });
    // One file that is whole after each write, also when the process dies. WAL would keep
    // removed text in a second file. These two forms wait for the disk least.
    file.pragma("journal_mode = TRUNCATE");
    file.pragma("synchronous = NORMAL");
    file.pragma("secure_delete = ON");
    const prepare = file.transaction(() => {
      // Read inside the transaction: both apps may find an old file at once.
      const found = Number(file.pragma("user_version", { simple: true }));
      if (found === version) return;
      if (found > version) {
        throw new Error(`The database "${name}" has version ${found}; this app knows ${version}.`);
      }
      const steps = migrations
        .filter(({ toVersion }) => toVersion > found)
        .sort((one, other) => one.toVersion - other.toVersion)
        .flatMap(({ statements }) => statements);
      for (const statement of found === 0 ? create : steps) file.exec(statement);
      if (found === 0) file.pragma(`application_id = ${OVERWRITTEN}`);
      file.pragma(`user_version = ${version}`);
    });
    try {
      prepare.immediate();
    } catch (error) {
      file.close();
      throw error;
    }
    forgetDeleted(file);
    this.#open.set(name, file);
  }

  async select(name: string, sql: string, values: SqlStatement[1]) {
    return this.#named(name)
      .prepare<SqlValue[], Record<string, SqlValue>>(inside(sql))
      .all(...toSql(values));
  }

  async write(name: string, statements: SqlStatement[]) {
    const file = this.#named(name);
    const isRemoval = statements.every(([sql]) => /^\s*DELETE\b/i.test(sql));
    const prepared = new Map<string, Statement<SqlValue[]>>();
    const writeAll = file.transaction(() => {
      const changes = statements.map(([sql, values]) => {
        const statement = prepared.get(sql) ?? file.prepare<SqlValue[]>(inside(sql));
        prepared.set(sql, statement);
        return statement.run(...toSql(values)).changes;
      });
      // What changes nothing needs no room either.
      const needsRoom = !isRemoval && changes.some((count) => count > 0);
      if (needsRoom) this.data.disk.take(JSON.stringify(statements).length);
      return changes;
    });
    return writeAll.immediate();
  }

  async exportCopy(name: string, statements: SqlStatement[]) {
    const copy = new Sqlite(this.#named(name).serialize());
    try {
      for (const [sql, values] of statements) {
        copy.prepare<SqlValue[]>(inside(sql)).run(...toSql(values));
      }
      copy.exec("VACUUM");
      const bytes = copy.serialize();
      const path = this.data.in("temporary", `${name}.db`);
      this.data.disk.take(bytes.length);
      writeWhole(path, bytes);
      return path;
    } finally {
      copy.close();
    }
  }

  disconnect(): void {
    for (const file of this.#open.values()) file.close();
    this.#open.clear();
  }

  #named(name: string): Sqlite {
    const file = this.#open.get(name);
    if (!file) throw new Error(`The database "${name}" is not open.`);
    return file;
  }
}

/** The statement, unless it could reach a file beyond the data folder. */
function inside(sql: string): string {
  const commands = sql.replace(QUOTED, (text) => (/^(?:--|\/\*)/.test(text) ? " " : "x"));
  if (REACHES_OTHER_FILES.test(commands)) {
    throw new Error("A database of this phone has one file, and no way to others.");
  }
  return sql;
}

/** Older versions have left what they deleted: without it, the file is written anew. */
function forgetDeleted(file: Sqlite): void {
  if (file.pragma("application_id", { simple: true }) === OVERWRITTEN) return;
  try {
    file.exec("VACUUM");
    file.pragma(`application_id = ${OVERWRITTEN}`);
  } catch (error) {
    console.warn("The next start tries again to forget what was deleted:", error);
  }
}

const toSql = (values: SqlStatement[1]): SqlValue[] =>
  values.map((value) => (typeof value === "boolean" ? Number(value) : value));
