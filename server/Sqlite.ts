import { createRequire } from "node:module";
import type Database from "better-sqlite3";

/**
 * The better-sqlite3 package that works with the current Node version. Version 12 crashes under
 * Node 24 when a statement is garbage-collected. Version 13 needs Node-API 10, which Node 20 lacks.
 */
const packageName = Number(process.versions.napi) < 10 ? "better-sqlite3-12" : "better-sqlite3-13";

export const Sqlite: typeof Database = createRequire(import.meta.url)(packageName);
export type Sqlite = Database.Database;
