import { existsSync, mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import { DataFolder } from "../DataFolder";
import { DatabaseModule } from "./DatabaseModule";

const folder = mkdtempSync(join(tmpdir(), "phone-"));
const elsewhere = join(folder, "elsewhere.db");
const NEWEST = { name: "notes", version: 1, create: ["CREATE TABLE notes (text)"], migrations: [] };

it.each([
  `ATTACH DATABASE '${elsewhere}' AS other`,
  `/* ' */ attach '${elsewhere}' AS other`,
  `-- one\n;\uFEFFATTACH '${elsewhere}' AS other`,
  `COMMIT; VACUUM INTO '${elsewhere}'`,
  `SELECT '/*'; VACUUM INTO '${elsewhere}' /* */`,
])("has no way to other files: %s", async (sql) => {
  const database = new DatabaseModule(new DataFolder(join(folder, "phone")));
  const first = { ...NEWEST, name: "first", create: [sql] };
  await expect(database.open(first)).rejects.toThrow("no way to others");
  await database.open(NEWEST);
  await expect(database.write("notes", [[sql, []]])).rejects.toThrow("no way to others");
  await expect(database.select("notes", sql, [])).rejects.toThrow("no way to others");
  await database.write("notes", [["INSERT INTO notes VALUES ('; attach it')", []]]);
  database.disconnect();
  expect(existsSync(elsewhere)).toBe(false);
});
