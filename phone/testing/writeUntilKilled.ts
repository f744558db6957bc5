/**
 * A child process that stores increasing numbers until the test kills it. After every ten numbers,
 * it sends the last one.
 */
import { DataFolder } from "../process/DataFolder";

const dataFolder = new DataFolder(process.argv[2] as string);
let count = 0;

function writeValues(): void {
  for (let index = 0; index < 10; index++) dataFolder.set("shared", "count", ++count);
  process.send?.(count);
  setImmediate(writeValues);
}

writeValues();
