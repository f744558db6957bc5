import { DataFolder } from "../process/DataFolder";
import { LocalComputer } from "../process/LocalComputer";
import { speech } from "./speech";

const files = new LocalComputer(new DataFolder(process.argv[2] as string)).connect(
  "main",
  () => {},
);
const spoken = speech("We missed the train to the airport, so please start dinner without us.");

const form = { opus: true, bitRate: 16_000, clipLength: 3 };
process.send?.(await files.call("AudioFilesModule", "begin", [form]));
const second = 16_000;
for (let written = 0; ; written += second) {
  const start = written % (spoken.length - second);
  const part = new Uint8Array(spoken.slice(start, start + second).buffer);
  await files.call("AudioFilesModule", "write", [part]);
  process.send?.(written / second + 1);
}
