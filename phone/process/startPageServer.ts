import { readFile } from "node:fs/promises";
import { createServer, type IncomingMessage, type Server } from "node:http";
import { extname, join, normalize, sep } from "node:path";
import { type WebSocket, WebSocketServer } from "ws";
import { encodePacket, type MessageToPage, OPENED_IN_OTHER_TAB_CLOSE_CODE } from "../packet";
import type { LocalBackend } from "./LocalBackend";
import { PageConnection } from "./PageConnection";

const CONTENT_TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".woff2": "font/woff2",
  ".wav": "audio/wav",
  ".ogg": "audio/ogg",
  ".webm": "video/webm",
};

export interface PageServer {
  readonly address: string;
  /** Reloads the page if it is open. */
  reloadPage(): void;
  close(): Promise<void>;
}

/**
 * Serves the simulator's page and runs the native modules that need Node. Through these modules, a
 * page can read the phone's session tokens and send requests to any server. The server therefore
 * listens only on the loopback address, and rejects requests from pages of other origins.
 */
export async function startPageServer(
  backend: LocalBackend,
  pageFolder: string,
  port: number,
): Promise<PageServer> {
  const httpServer = createServer(async (request, response) => {
    response.setHeader("Cache-Control", "no-cache");
    response.setHeader("X-Content-Type-Options", "nosniff");
    response.setHeader("Content-Security-Policy", "frame-ancestors 'self'");
    if (!isSameOrigin(request)) {
      response.writeHead(403).end("The phone simulator accepts only requests of its own page.");
      return;
    }
    const file = resolveFile(pageFolder, request.url ?? "/");
    const content = file && (await readFile(file).catch(() => null));
    if (!content) {
      response.writeHead(404).end("Not found.");
      return;
    }
    // Let browsers cache these files, because their names change with their content.
    if (file.startsWith(join(pageFolder, "assets")))
      response.setHeader("Cache-Control", "immutable, max-age=86400");
    response.setHeader("Content-Type", CONTENT_TYPES[extname(file)] ?? "application/octet-stream");
    const range = parseRange(request.headers.range, content.length);
    if (range) {
      const { start, end } = range;
      response.statusCode = 206;
      response.setHeader("Content-Range", `bytes ${start}-${end - 1}/${content.length}`);
    }
    response.end(range ? content.subarray(range.start, range.end) : content);
  });

  const socketServer = new WebSocketServer({
    noServer: true,
    path: "/phone",
    maxPayload: 64 * 1024 * 1024,
  });
  httpServer.on("upgrade", (request, socket, head) => {
    // Check the Origin header, because pages of any origin can open a WebSocket to this server.
    if (!isSameOrigin(request) || !request.headers.origin) {
      // Ignore connection errors. The client may already have disconnected, and an unhandled
      // "error" event would crash the simulator.
      socket.on("error", () => {}).end("HTTP/1.1 403 Forbidden\r\n\r\n");
      return;
    }
    socketServer.handleUpgrade(request, socket, head, (client) => connectPage(client));
  });

  let currentClient: WebSocket | null = null;
  function connectPage(client: WebSocket): void {
    // Disconnect the previous page, because each page has its own state of the keyboard and the
    // microphone.
    currentClient?.close(OPENED_IN_OTHER_TAB_CLOSE_CODE, "opened elsewhere");
    currentClient = client;
    new PageConnection(client, backend);
  }

  await listenOnLoopback(httpServer, port);
  const boundAddress = httpServer.address();
  if (typeof boundAddress !== "object" || !boundAddress) throw new Error("The server has no port.");
  return {
    address: `http://localhost:${boundAddress.port}`,
    reloadPage: () => currentClient?.send(encodePacket({ type: "reload" } satisfies MessageToPage)),
    async close() {
      for (const client of socketServer.clients) client.terminate();
      httpServer.closeAllConnections();
      await new Promise((resolve) => httpServer.close(resolve));
    },
  };
}

function isSameOrigin(request: IncomingMessage): boolean {
  const { host = "", origin } = request.headers;
  if (!/^(localhost|127\.0\.0\.1)(:\d+)?$/.test(host)) return false;
  if (origin !== undefined) return origin === `http://${host}`;
  // Browsers request images and scripts without an Origin header, so check the Sec-Fetch-Site
  // header instead. Links on other websites may open the simulator.
  const fetchSite = request.headers["sec-fetch-site"] ?? "none";
  return (
    ["none", "same-origin"].includes(fetchSite as string) ||
    request.headers["sec-fetch-dest"] === "document"
  );
}

/**
 * Parses the Range header. Safari plays videos only if the server supports this header. Returns
 * null if the whole file has to be sent.
 */
function parseRange(rangeHeader = "", size: number): { start: number; end: number } | null {
  const [, first, last] = /^bytes=(\d+)-(\d*)$/.exec(rangeHeader) ?? [];
  const start = Number(first ?? Number.NaN);
  const end = Math.min(size, last ? Number(last) + 1 : size);
  return start < end ? { start, end } : null;
}

function resolveFile(folder: string, url: string): string | null {
  let path: string;
  try {
    path = decodeURIComponent(new URL(url, "http://localhost").pathname);
  } catch {
    return null;
  }
  const file = normalize(join(folder, path === "/" ? "index.html" : path));
  return file.startsWith(folder + sep) && !file.includes("\0") ? file : null;
}

function listenOnLoopback(httpServer: Server, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    httpServer.once("error", reject);
    httpServer.listen(port, "127.0.0.1", resolve);
  });
}
