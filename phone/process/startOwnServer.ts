import { startTalvoranServer, type TalvoranServer } from "../../server/startTalvoranServer";

/** The stand-in server that the phone's apps talk to. */
export function startOwnServer(): Promise<TalvoranServer> {
  const { TALVORAN_SERVER_PORT, TALVORAN_SERVER_DATA, TALVORAN_SERVER_LOG } = process.env;
  const options = {
    folder: TALVORAN_SERVER_DATA ?? ".server",
    control: true,
    log: TALVORAN_SERVER_LOG ? console.log : undefined,
  };
  return startTalvoranServer({ ...options, port: Number(TALVORAN_SERVER_PORT ?? 4600) }).catch(
    (error) => {
      // Another phone's server is there already.
      if (error.code === "EADDRINUSE") return startTalvoranServer(options);
      throw error;
    },
  );
}
