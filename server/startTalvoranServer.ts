import { createServer, type Server, STATUS_CODES } from "node:http";
import type { Duplex } from "node:stream";
import { Accounts } from "./Accounts";
import { addressOf } from "./addressOf";
import { Control } from "./Control";
import type { Backend } from "./calls";
import { type AccountWish, type SignedIn, signInAs } from "./controlPaths";
import { HttpServer } from "./HttpServer";
import { isAllowed } from "./isLoopback";
import { serverKeys } from "./serverKeys";
import { Verifier, VOICE_SOCKET } from "./Verifier";
import { Dictation } from "./voice/Dictation";
import { type Say, VoiceSockets } from "./voice/VoiceSockets";

export interface ServerOptions {
  /** 0 takes a free one. */
  port?: number;
  /** Where accounts are kept; without it they are forgotten at the end. */
  folder?: string;
  /** The time in epoch milliseconds. */
  clock?: () => number;
  /** Where the simulator's page is served. No other page may show this server's pages in a frame. */
  simulatorPort?: number;
  /** Whether "/_control" answers; it signs anybody in. */
  control?: boolean;
  /** Takes a line for each request, socket and recording. */
  log?: Say;
}

/** Whoever has started it also works its switches: `server.control.addRule(…)`. */
export interface TalvoranServer extends Backend {
  readonly url: string;
  signIn(wish: AccountWish): SignedIn;
  close(): Promise<void>;
}

/** Stands in for the real server while developing, with the same protocol. */
export async function startTalvoranServer(options: ServerOptions = {}): Promise<TalvoranServer> {
  const { port = 0, folder, clock = Date.now, log = () => {} } = options;
  const say: Say = (line) => log(`${new Date(control.now()).toISOString()} ${line}`);
  const control = new Control(clock);
  const accounts = new Accounts(folder, control.now);
  const keys = serverKeys();
  const verifier = new Verifier(accounts, keys, control.now);
  const dictation = new Dictation(accounts);
  const sockets = new VoiceSockets(verifier, dictation, control, say);
  const backend: Backend = { accounts, control, keys, dictation, sockets };
  const { control: hasControl = false, simulatorPort } = options;
  const front = new HttpServer(backend, verifier, hasControl, simulatorPort, say);

  const http = createServer((request, response) => void front.answer(request, response));
  http.on("upgrade", (request, socket, head) => {
    if (!isAllowed(request.headers)) return end(socket, 403);
    if (addressOf(request).pathname !== VOICE_SOCKET) return end(socket, 404);
    sockets.accept(request, socket, head);
  });
  http.on("clientError", (_error, socket) => end(socket, 400));
  const url = await listen(http, port).catch((error) => {
    accounts.close();
    throw error;
  });

  return {
    ...backend,
    url,
    signIn: (wish) => signInAs(backend, wish),
    async close() {
      sockets.closeAll();
      http.closeAllConnections();
      await new Promise((resolve) => http.close(resolve));
      dictation.recogniser.close();
      accounts.close();
    },
  };
}

/** On the loopback address alone: nobody else's dictations belong here. */
function listen(http: Server, port: number): Promise<string> {
  return new Promise((resolve, reject) => {
    http.once("error", reject);
    http.listen(port, "127.0.0.1", () => {
      const address = http.address();
      if (typeof address === "object" && address) resolve(`http://127.0.0.1:${address.port}`);
    });
  });
}

/** For what is no request that could be answered in the usual way. */
function end(socket: Duplex, status: number): void {
  if (!socket.writable) return;
  // Whoever asked may have cut the connection, which must not end the server.
  socket.on("error", () => {});
  const body = JSON.stringify({ status: "ERROR", data: null, message: STATUS_CODES[status] });
  socket.end(
    `HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nContent-Type: application/json\r\nContent-Length: ${body.length}\r\nConnection: close\r\n\r\n${body}`,
  );
}
