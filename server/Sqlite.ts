import { createRequire } from "node:module";
import type Database from "better-sqlite3";

/**
 * Version 12 of better-sqlite3 crashes under Node 24 when a statement is garbage-collected. Version
 * 13 needs Node-API 10, which Node 20 lacks.
 */
const packageName = Number(process.versions.napi) < 10 ? "better-sqlite3-12" : "better-sqlite3-13";

export const Sqlite: typeof Database = createRequire(import.meta.url)(packageName);
export type Sqlite = Database.Database;
