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
  console.log("Starting the phone simulator (the first start takes up to 15 seconds) …");
  const developmentServer = await startDevelopmentServer(port);
  const seedPhone = () => seedDemoPhone(data, developmentServer);
  await seedPhone();

  // Use a separate build folder for each port, so that tests and other simulators don't overwrite
  // this page.
  const pageFolder = resolve(`.build/phone-${port}`);
  const backend = new LocalBackend(data, seedPhone);
  const pageServer = await startPageServer(backend, pageFolder, port).catch((error) => {
    const reason = error.code === "EADDRINUSE" ? "is in use" : `cannot be used (${error.code})`;
    throw new StartupError(`Port ${port} ${reason}. Choose another port: PORT=4501 npm start`);
  });
  if (!canEncodeOpus()) {
    console.warn(
      "The simulated phone cannot record, because libopus is not installed (Debian package: libopus0).",
    );
  }
  const schemasReady = prepareSchemas().catch((error) => {
    if (isDiskFullError(error)) exitWithError(error);
    // If a child process failed, print only the line with the reason.
    const [reason] = /\w*Error: .*/.exec(error.message) ?? [error.message];
    console.warn(
      `The keyboards suggest no words, because librime or its dictionaries cannot be used (${reason}).`,
    );
  });
  let buildCount = 0;
  const onBuilt = async () => {
    if (buildCount++ > 0) return pageServer.reloadPage();
    await schemasReady;
    console.log(`\n  The phone simulator is ready: ${pageServer.address}`);
    console.log(`  Development server: ${developmentServer.url}\n`);
  };
  await watchWeb(pageFolder, onBuilt, (error) => {
    // Exit only if the disk is full at the first build. The bundler prints all other build errors,
    // and the developer can fix them without a restart.
    if (buildCount === 0 && isDiskFullError(error)) exitWithError(error);
  });
}

function exitWithError(error: unknown): never {
  if (isDiskFullError(error)) {
    console.error("The disk is full. Free some space, then start the phone simulator again.");
  } else if (error instanceof StartupError) console.error(error.message);
  else throw error;
  process.exit(1);
}

await startSimulator().catch(exitWithError);
