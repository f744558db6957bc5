import { createServer, type Server, STATUS_CODES } from "node:http";
import type { Duplex } from "node:stream";
import { Accounts } from "./Accounts";
import { type SignInResult, signInAs, type TestAccountOptions } from "./controlRoutes";
import { getRequestUrl } from "./getRequestUrl";
import { HttpServer } from "./HttpServer";
import { RequestVerifier, VOICE_SOCKET_ROUTE } from "./RequestVerifier";
import type { ServerServices } from "./RouteHandler";
import { isLocalRequest } from "./requestOrigin";
import { ServerControl } from "./ServerControl";
import { loadServerKeys } from "./serverKeys";
import { DictationService } from "./voice/DictationService";
import { type LogFunction, VoiceSockets } from "./voice/VoiceSockets";

export interface ServerOptions {
  /** The port to listen on. 0 selects a free port. */
  port?: number;
  /** The folder for the database. If undefined, the data is kept only in memory. */
  dataFolder?: string;
  /** Returns the current time in milliseconds since 1970. */
  clock?: () => number;
  /**
   * The port of the simulator's page. Only that page may embed this server's pages in an iframe.
   */
  simulatorPort?: number;
  /** Enables the "/_control" routes, which can sign in to any account. */
  hasControlRoutes?: boolean;
  /** Called with each line of the server's log. */
  log?: LogFunction;
}

/**
 * A running server. Tests can control it directly, for example with `server.control.addRule(…)`.
 */
export interface TalvoranServer extends ServerServices {
  readonly url: string;
  signIn(options: TestAccountOptions): SignInResult;
  close(): Promise<void>;
}

/** Starts the development server. It uses the same protocol as the production server. */
export async function startTalvoranServer(options: ServerOptions = {}): Promise<TalvoranServer> {
  const { port = 0, dataFolder, clock = Date.now, log = () => {} } = options;
  const logWithTime: LogFunction = (line) =>
    log(`${new Date(control.now()).toISOString()} ${line}`);
  const control = new ServerControl(clock);
  const accounts = new Accounts(dataFolder, control.now);
  const keys = loadServerKeys();
  const verifier = new RequestVerifier(accounts, keys, control.now);
  const dictation = new DictationService(accounts);
  const sockets = new VoiceSockets(verifier, dictation, control, logWithTime);
  const services: ServerServices = { accounts, control, keys, dictation, sockets };
  const { hasControlRoutes: hasControl = false, simulatorPort } = options;
  const requestHandler = new HttpServer(services, verifier, hasControl, simulatorPort, logWithTime);

  const httpServer = createServer(
    (request, response) => void requestHandler.handleRequest(request, response),
  );
  httpServer.on("upgrade", (request, socket, head) => {
    if (!isLocalRequest(request.headers)) return closeWithStatus(socket, 403);
    if (getRequestUrl(request).pathname !== VOICE_SOCKET_ROUTE) return closeWithStatus(socket, 404);
    sockets.handleUpgrade(request, socket, head);
  });
  httpServer.on("clientError", (_error, socket) => closeWithStatus(socket, 400));
  const url = await listenOnLoopback(httpServer, port).catch((error) => {
    accounts.close();
    throw error;
  });

  return {
    ...services,
    url,
    signIn: (accountOptions) => signInAs(services, accountOptions),
    async close() {
      sockets.closeAllConnections();
      httpServer.closeAllConnections();
      await new Promise((resolve) => httpServer.close(resolve));
      dictation.recogniserPool.close();
      accounts.close();
    },
  };
}

/** Listens only on the loopback address, so that other computers can't connect. */
function listenOnLoopback(httpServer: Server, port: number): Promise<string> {
  return new Promise((resolve, reject) => {
    httpServer.once("error", reject);
    httpServer.listen(port, "127.0.0.1", () => {
      const address = httpServer.address();
      if (typeof address === "object" && address) resolve(`http://127.0.0.1:${address.port}`);
    });
  });
}

/**
 * Sends an error response on a connection that never reaches `HttpServer`, because the WebSocket
 * request was rejected or the HTTP request is malformed.
 */
function closeWithStatus(socket: Duplex, status: number): void {
  if (!socket.writable) return;
  // Ignore connection errors. The client may already have disconnected, and an unhandled "error"
  // event would crash the server.
  socket.on("error", () => {});
  const body = JSON.stringify({ status: "ERROR", data: null, message: STATUS_CODES[status] });
  socket.end(
    `HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nContent-Type: application/json\r\nContent-Length: ${body.length}\r\nConnection: close\r\n\r\n${body}`,
  );
}
