import { resolve } from "node:path";
import { watchWeb } from "../build";
import { asUsedBefore } from "./asUsedBefore";
import { DataFolder, DataFolderError } from "./DataFolder";
import { LocalComputer } from "./LocalComputer";
import { canEncodeOpus } from "./recording/OpusEncoder";
import { startServer } from "./server";
import { startOwnServer } from "./startOwnServer";

const port = Number(process.env.PORT ?? 4500);
const folder = process.env.PHONE_DATA ?? ".phone";
/** Its own, so that neither the tests nor another phone build into it. */
const pages = resolve(`.build/phone-${port}`);

function stop(message: string): never {
  console.error(message);
  process.exit(1);
}

function openData(): DataFolder {
  try {
    const data = new DataFolder(folder);
    data.lock();
    return data;
  } catch (error) {
    if (error instanceof DataFolderError) stop(error.message);
    throw error;
  }
}

const data = openData();
const talvoran = await startOwnServer();
const setUp = () => asUsedBefore(data, talvoran);
await setUp();
const computer = new LocalComputer(data, setUp);
const server = await startServer(computer, pages, port).catch((error) => {
  if (error.code !== "EADDRINUSE") throw error;
  stop(`Port ${port} is in use. Take another one: PORT=4501 npm start`);
});

if (!canEncodeOpus()) {
  console.warn(
    "The phone cannot record: there is no libopus here (on Debian the package libopus0).",
  );
}

let builds = 0;
await watchWeb(pages, () => {
  if (builds++ > 0) server.reload();
  else console.log(`\n  The phone is ready: ${server.address}\n`);
});
