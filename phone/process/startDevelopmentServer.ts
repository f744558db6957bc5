import { startTalvoranServer, type TalvoranServer } from "../../server/startTalvoranServer";
import { isDiskFullError, StartupError } from "./StartupError";

/** Starts the development server. The apps on the simulated phone connect to it. */
export async function startDevelopmentServer(simulatorPort: number): Promise<TalvoranServer> {
  const { TALVORAN_SERVER_PORT, TALVORAN_SERVER_DATA_DIR, TALVORAN_SERVER_LOG } = process.env;
  const dataFolder = TALVORAN_SERVER_DATA_DIR ?? ".server";
  const log = TALVORAN_SERVER_LOG ? console.log : undefined;
  const startOnPort = (port: number) =>
    startTalvoranServer({ dataFolder, hasControlRoutes: true, log, port, simulatorPort });
  try {
    return await startOnPort(Number(TALVORAN_SERVER_PORT ?? 4600)).catch((error) => {
      // Use a free port if this one is in use, for example by another simulator's development
      // server.
      if (error.code === "EADDRINUSE") return startOnPort(0);
      throw error;
    });
  } catch (error) {
    const { code } = error as { code?: string };
    if (!code || isDiskFullError(error)) throw error;
    throw new StartupError(
      `The development server cannot use its data folder ${dataFolder} (${code}). Make the folder writable, or delete it to start without accounts.`,
    );
  }
}
