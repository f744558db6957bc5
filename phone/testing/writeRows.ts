import type { DatabaseOptions } from "../../src/foundation/native/DatabaseModule";
import { DataFolder } from "../process/DataFolder";
import { DatabaseModule } from "../process/modules/DatabaseModule";

/**
 * Tells this child process which rows to insert into which database. The rows have the IDs
 * "NAME-1", "NAME-2" and so on.
 */
export interface WriteRowsMessage {
  folder: string;
  options: DatabaseOptions;
  insert: string;
  name: string;
  count: number;
}

process.once("message", async ({ folder, options, insert, name, count }: WriteRowsMessage) => {
  const database = new DatabaseModule(new DataFolder(folder));
  await database.open(options);
  for (let row = 1; row <= count; row++) {
    await database.write(options.name, [[insert, [`${name}-${row}`]]]);
    process.send?.(row);
  }
  process.disconnect();
});
process.send?.("ready");
