import { existsSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, it } from "vitest";
import { DataFolder } from "../DataFolder";
import { DatabaseModule } from "./DatabaseModule";

const folder = mkdtempSync(join(tmpdir(), "phone-"));
afterAll(() => rmSync(folder, { recursive: true }));

const outsideFile = join(folder, "elsewhere.db");
const NOTES_DATABASE = {
  name: "notes",
  version: 1,
  create: ["CREATE TABLE notes (text)"],
  migrations: [],
};

it.each([
  `ATTACH DATABASE '${outsideFile}' AS other`,
  `/* ' */ attach '${outsideFile}' AS other`,
  `-- one\n;\uFEFFATTACH '${outsideFile}' AS other`,
  `COMMIT; VACUUM INTO '${outsideFile}'`,
  `SELECT '/*'; VACUUM INTO '${outsideFile}' /* */`,
])("rejects SQL statements that could access other files: %s", async (sql) => {
  const database = new DatabaseModule(new DataFolder(join(folder, "phone")));
  const unsafeDatabase = { ...NOTES_DATABASE, name: "first", create: [sql] };
  await expect(database.open(unsafeDatabase)).rejects.toThrow("ATTACH and VACUUM");
  await database.open(NOTES_DATABASE);
  await expect(database.write("notes", [[sql, []]])).rejects.toThrow("ATTACH and VACUUM");
  await expect(database.select("notes", sql, [])).rejects.toThrow("ATTACH and VACUUM");
  await database.write("notes", [["INSERT INTO notes VALUES ('; attach it')", []]]);
  database.disconnect();
  expect(existsSync(outsideFile)).toBe(false);
});
