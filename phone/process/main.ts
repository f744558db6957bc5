import { resolve } from "node:path";
import { watchWeb } from "../build";
import { prepareSchemas } from "./composing/prepareSchemas";
import { DataFolder } from "./DataFolder";
import { LocalBackend } from "./LocalBackend";
import { canEncodeOpus } from "./recording/OpusEncoder";
import { isDiskFullError, StartupError } from "./StartupError";
import { seedDemoPhone } from "./seedDemoPhone";
import { startDevelopmentServer } from "./startDevelopmentServer";
import { startPageServer } from "./startPageServer";

async function startSimulator(): Promise<void> {
  const data = new DataFolder(process.env.PHONE_DATA_DIR ?? ".phone");
  const port = Number(process.env.PORT ?? 4500);
  data.lock(`http://localhost:${port}`);
  console.log("Starting the phone (up to a quarter of a minute the first time) …");
  const developmentServer = await startDevelopmentServer(port);
  const seedPhone = () => seedDemoPhone(data, developmentServer);
  await seedPhone();

  // A folder of its own, so that neither the tests nor another phone build into it.
  const pageFolder = resolve(`.build/phone-${port}`);
  const backend = new LocalBackend(data, seedPhone);
  const pageServer = await startPageServer(backend, pageFolder, port).catch((error) => {
    const reason = error.code === "EADDRINUSE" ? "is in use" : `cannot be used (${error.code})`;
    throw new StartupError(`Port ${port} ${reason}. Take another one: PORT=4501 npm start`);
  });
  if (!canEncodeOpus()) {
    console.warn(
      "The phone cannot record: there is no libopus here (on Debian the package libopus0).",
    );
  }
  const schemasReady = prepareSchemas().catch((error) => {
    if (isDiskFullError(error)) exitWithError(error);
    // Of a program that failed, the line that says why.
    const [reason] = /\w*Error: .*/.exec(error.message) ?? [error.message];
    console.warn(
      `The phone offers no words while typing: librime and its dictionaries cannot be used here (${reason}).`,
    );
  });
  let buildCount = 0;
  const onBuilt = async () => {
    if (buildCount++ > 0) return pageServer.reload();
    await schemasReady;
    console.log(`\n  The phone is ready: ${pageServer.address}\n`);
  };
  await watchWeb(pageFolder, onBuilt, (error) => {
    // What else is wrong with them stands in the terminal, and can be mended while this runs.
    if (buildCount === 0 && isDiskFullError(error)) exitWithError(error);
  });
}

function exitWithError(error: unknown): never {
  if (isDiskFullError(error)) {
    console.error("The disk is full, and the phone needs some room. Make some, then start again.");
  } else if (error instanceof StartupError) console.error(error.message);
  else throw error;
  process.exit(1);
}

await startSimulator().catch(exitWithError);
