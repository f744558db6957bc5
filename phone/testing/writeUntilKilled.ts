/**
 * Stores increasing numbers until the test kills this process. Sends the last number after every
 * ten.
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
