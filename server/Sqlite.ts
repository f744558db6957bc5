import { createRequire } from "node:module";
import type Database from "better-sqlite3";

/**
 * Version 12 breaks down under Node 24, whenever that clears away a statement; version 13
 * asks for more than Node 20 can do.
 */
const packageName = Number(process.versions.napi) < 10 ? "better-sqlite3-12" : "better-sqlite3-13";

export const Sqlite: typeof Database = createRequire(import.meta.url)(packageName);
export type Sqlite = Database.Database;
