import { startTalvoranServer, type TalvoranServer } from "../../server/startTalvoranServer";
import { isDiskFull, StartError } from "./StartError";

/** The stand-in server that the phone's apps talk to. */
export async function startOwnServer(simulatorPort: number): Promise<TalvoranServer> {
  const { TALVORAN_SERVER_PORT, TALVORAN_SERVER_DATA, TALVORAN_SERVER_LOG } = process.env;
  const folder = TALVORAN_SERVER_DATA ?? ".server";
  const log = TALVORAN_SERVER_LOG ? console.log : undefined;
  const start = (port: number) =>
    startTalvoranServer({ folder, control: true, log, port, simulatorPort });
  try {
    return await start(Number(TALVORAN_SERVER_PORT ?? 4600)).catch((error) => {
      // Another phone's server is there already.
      if (error.code === "EADDRINUSE") return start(0);
      throw error;
    });
  } catch (error) {
    const { code } = error as { code?: string };
    if (!code || isDiskFull(error)) throw error;
    throw new StartError(
      `The server's data in ${folder} cannot be used (${code}). Make it writable, or remove it to start afresh.`,
    );
  }
}
