import { rmSync } from "node:fs";
import type { Statement } from "better-sqlite3";
import { Sqlite } from "../../../server/Sqlite";
import type {
  DatabaseModuleSpec,
  DatabaseOptions,
  SqlStatement,
  SqlValue,
} from "../../../src/foundation/native/DatabaseModule";
import { type DataFolder, writeFileAtomically } from "../DataFolder";

/** Matches comments, strings and quoted names. SQL commands inside them have no effect. */
const QUOTE_OR_COMMENT_PATTERN =
  /'[^']*'|"[^"]*"|`[^`]*`|\[[^\]]*\]|--[^\n]*|\/\*[\s\S]*?(?:\*\/|$)/g;
const OTHER_FILE_COMMAND_PATTERN = /(?:^|;)\s*(?:EXPLAIN\s+)?(?:ATTACH|VACUUM)\b/i;

/** The `application_id` of database files that contain no remains of deleted data. */
const CLEANED_DATABASE_APPLICATION_ID = 1;

/** How long an app waits for the other app to finish writing. */
const BUSY_TIMEOUT_MS = 5000;

export class DatabaseModule implements DatabaseModuleSpec {
  readonly #databases = new Map<string, Sqlite>();

  constructor(private readonly data: DataFolder) {}

  async open(options: DatabaseOptions) {
    const { name, create, migrations } = options;
    if (!/^\w+$/.test(name)) throw new Error(`"${name}" is not a valid database name.`);
    if (this.#databases.has(name)) return;
    for (const sql of [...create, ...migrations.flatMap((migration) => migration.statements)])
      rejectOtherFileAccess(sql);
    const path = this.data.getPath("documents", `${name}.db`);
    let database: Sqlite;
    try {
      database = openDatabaseFile(path, options);
    } catch (error) {
      if (!isDamagedFileError(error)) throw error;
      rmSync(`${path}-journal`, { force: true });
      rmSync(path, { force: true });
      database = openDatabaseFile(path, options);
    }
    overwriteDeletedData(database);
    this.#databases.set(name, database);
  }

  async select(name: string, sql: string, values: SqlStatement[1]) {
    return this.#getDatabase(name)
      .prepare<SqlValue[], Record<string, SqlValue>>(rejectOtherFileAccess(sql))
      .all(...toSqlValues(values));
  }

  async write(name: string, statements: SqlStatement[]) {
    const database = this.#getDatabase(name);
    const isDeletion = statements.every(([sql]) => /^\s*DELETE\b/i.test(sql));
    const preparedStatements = new Map<string, Statement<SqlValue[]>>();
    const writeAll = database.transaction(() => {
      const changes = statements.map(([sql, values]) => {
        const statement =
          preparedStatements.get(sql) ?? database.prepare<SqlValue[]>(rejectOtherFileAccess(sql));
        preparedStatements.set(sql, statement);
        return statement.run(...toSqlValues(values)).changes;
      });
      // Deletions, and statements that changed no rows, need no disk space.
      const needsSpace = !isDeletion && changes.some((count) => count > 0);
      if (needsSpace) this.data.disk.reserveSpace(JSON.stringify(statements).length);
      return changes;
    });
    return writeAll.immediate();
  }

  async exportCopy(name: string, statements: SqlStatement[]) {
    const databaseCopy = new Sqlite(this.#getDatabase(name).serialize());
    try {
      for (const [sql, values] of statements) {
        databaseCopy.prepare<SqlValue[]>(rejectOtherFileAccess(sql)).run(...toSqlValues(values));
      }
      databaseCopy.exec("VACUUM");
      const bytes = databaseCopy.serialize();
      const path = this.data.getPath("temporary", `${name}.db`);
      this.data.disk.reserveSpace(bytes.length);
      writeFileAtomically(path, bytes);
      return path;
    } finally {
      databaseCopy.close();
    }
  }

  disconnect(): void {
    for (const database of this.#databases.values()) database.close();
    this.#databases.clear();
  }

  #getDatabase(name: string): Sqlite {
    const database = this.#databases.get(name);
    if (!database) throw new Error(`The database "${name}" is not open.`);
    return database;
  }
}

/** Opens a database file, and creates or migrates its tables. */
function openDatabaseFile(
  path: string,
  { name, version, create, migrations }: DatabaseOptions,
): Sqlite {
  const database = new Sqlite(path, { timeout: BUSY_TIMEOUT_MS });
  const migrate = database.transaction(() => {
    // Read the version inside the transaction, because both apps may try to migrate the same file.
    const currentVersion = Number(database.pragma("user_version", { simple: true }));
    if (currentVersion === version) return;
    if (currentVersion > version) {
      throw new Error(
        `The database "${name}" has version ${currentVersion}, but this app supports only version ${version}.`,
      );
    }
    const steps = migrations
      .filter(({ toVersion }) => toVersion > currentVersion)
      .sort((a, b) => a.toVersion - b.toVersion)
      .flatMap(({ statements }) => statements);
    for (const statement of currentVersion === 0 ? create : steps) database.exec(statement);
    if (currentVersion === 0)
      database.pragma(`application_id = ${CLEANED_DATABASE_APPLICATION_ID}`);
    database.pragma(`user_version = ${version}`);
  });
  try {
    // With these settings, all text is in a single file after each write, and the file stays intact
    // even if the process is killed. WAL mode would keep deleted text in a second file. TRUNCATE
    // and NORMAL are the fastest settings that meet these conditions.
    database.pragma("journal_mode = TRUNCATE");
    database.pragma("synchronous = NORMAL");
    database.pragma("secure_delete = ON");
    migrate.immediate();
    return database;
  } catch (error) {
    database.close();
    throw error;
  }
}

const isDamagedFileError = (error: unknown): boolean =>
  error instanceof Sqlite.SqliteError && /^SQLITE_(CORRUPT|NOTADB)/.test(error.code);

/** Returns the SQL statement unchanged. Throws if it could access another file. */
function rejectOtherFileAccess(sql: string): string {
  const commands = sql.replace(QUOTE_OR_COMMENT_PATTERN, (text) =>
    /^(?:--|\/\*)/.test(text) ? " " : "x",
  );
  if (OTHER_FILE_COMMAND_PATTERN.test(commands)) {
    throw new Error("ATTACH and VACUUM are not allowed, because they can access other files.");
  }
  return sql;
}

/**
 * Rewrites database files from older versions of the simulator once, because those versions did not
 * overwrite deleted data.
 */
function overwriteDeletedData(database: Sqlite): void {
  if (database.pragma("application_id", { simple: true }) === CLEANED_DATABASE_APPLICATION_ID)
    return;
  try {
    database.exec("VACUUM");
    database.pragma(`application_id = ${CLEANED_DATABASE_APPLICATION_ID}`);
  } catch (error) {
    console.warn(
      "Could not remove deleted data from the database file. The next start will try again:",
      error,
    );
  }
}

const toSqlValues = (values: SqlStatement[1]): SqlValue[] =>
  values.map((value) => (typeof value === "boolean" ? Number(value) : value));
