import { resolve } from "node:path";
import { watchWeb } from "../build";
import { prepareSchemas } from "./composing/prepareSchemas";
import { DataFolder } from "./DataFolder";
import { LocalComputer } from "./LocalComputer";
import { canEncodeOpus } from "./recording/OpusEncoder";
import { isDiskFull, StartError } from "./StartError";
import { seedDemoPhone } from "./seedDemoPhone";
import { startOwnServer } from "./startOwnServer";
import { startPageServer } from "./startPageServer";

async function start(): Promise<void> {
  const data = new DataFolder(process.env.PHONE_DATA ?? ".phone");
  const port = Number(process.env.PORT ?? 4500);
  data.lock(`http://localhost:${port}`);
  console.log("Starting the phone (up to a quarter of a minute the first time) …");
  const talvoran = await startOwnServer(port);
  const setUp = () => seedDemoPhone(data, talvoran);
  await setUp();

  // A folder of its own, so that neither the tests nor another phone build into it.
  const pages = resolve(`.build/phone-${port}`);
  const computer = new LocalComputer(data, setUp);
  const server = await startPageServer(computer, pages, port).catch((error) => {
    const reason = error.code === "EADDRINUSE" ? "is in use" : `cannot be used (${error.code})`;
    throw new StartError(`Port ${port} ${reason}. Take another one: PORT=4501 npm start`);
  });
  if (!canEncodeOpus()) {
    console.warn(
      "The phone cannot record: there is no libopus here (on Debian the package libopus0).",
    );
  }
  const words = prepareSchemas().catch((error) => {
    if (isDiskFull(error)) giveUp(error);
    // Of a program that failed, the line that says why.
    const [reason] = /\w*Error: .*/.exec(error.message) ?? [error.message];
    console.warn(
      `The phone offers no words while typing: librime and its dictionaries cannot be used here (${reason}).`,
    );
  });
  let builds = 0;
  const built = async () => {
    if (builds++ > 0) return server.reload();
    await words;
    console.log(`\n  The phone is ready: ${server.address}\n`);
  };
  await watchWeb(pages, built, (error) => {
    // What else is wrong with them stands in the terminal, and can be mended while this runs.
    if (builds === 0 && isDiskFull(error)) giveUp(error);
  });
}

function giveUp(error: unknown): never {
  if (isDiskFull(error)) {
    console.error("The disk is full, and the phone needs some room. Make some, then start again.");
  } else if (error instanceof StartError) console.error(error.message);
  else throw error;
  process.exit(1);
}

await start().catch(giveUp);
