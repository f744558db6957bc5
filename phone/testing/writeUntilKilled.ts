import { DataFolder } from "../process/DataFolder";

const data = new DataFolder(process.argv[2] as string);
let count = 0;

function write(): void {
  for (let each = 0; each < 10; each++) data.set("shared", "count", ++count);
  process.send?.(count);
  setImmediate(write);
}

write();
