import { readFile } from "node:fs/promises";
import { createServer, type IncomingMessage, type Server } from "node:http";
import { extname, join, normalize, sep } from "node:path";
import { type WebSocket, WebSocketServer } from "ws";
import { encodePacket, OPENED_ELSEWHERE, type ToPage } from "../packet";
import type { LocalComputer } from "./LocalComputer";
import { PageConnection } from "./PageConnection";

const TYPES: Record<string, string> = {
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
  /** Makes the open page load itself anew. */
  reload(): void;
  close(): Promise<void>;
}

/**
 * Serves the page and gives it the computer's modules. It is a way into the
 * user's files, so it listens on the loopback address and answers only its own pages.
 */
export async function startPageServer(
  computer: LocalComputer,
  pages: string,
  port: number,
): Promise<PageServer> {
  const http = createServer(async (request, response) => {
    response.setHeader("Cache-Control", "no-cache");
    response.setHeader("X-Content-Type-Options", "nosniff");
    response.setHeader("Content-Security-Policy", "frame-ancestors 'self'");
    if (!isOwn(request)) {
      response.writeHead(403).end("This phone answers only its own pages.");
      return;
    }
    const file = fileFor(pages, request.url ?? "/");
    const content = file && (await readFile(file).catch(() => null));
    if (!content) {
      response.writeHead(404).end("Not found.");
      return;
    }
    // These have a new name when they change, and both apps' frames share some.
    if (file.startsWith(join(pages, "assets")))
      response.setHeader("Cache-Control", "immutable, max-age=86400");
    response.setHeader("Content-Type", TYPES[extname(file)] ?? "application/octet-stream");
    const part = partOf(request.headers.range, content.length);
    if (part) {
      const { start, end } = part;
      response.statusCode = 206;
      response.setHeader("Content-Range", `bytes ${start}-${end - 1}/${content.length}`);
    }
    response.end(part ? content.subarray(part.start, part.end) : content);
  });

  const sockets = new WebSocketServer({
    noServer: true,
    path: "/phone",
    maxPayload: 64 * 1024 * 1024,
  });
  http.on("upgrade", (request, socket, head) => {
    // A page of another origin can open sockets anywhere; only the header tells.
    if (!isOwn(request) || !request.headers.origin) {
      // It may have been cut meanwhile, which must not end the phone.
      socket.on("error", () => {}).end("HTTP/1.1 403 Forbidden\r\n\r\n");
      return;
    }
    sockets.handleUpgrade(request, socket, head, (client) => serve(client));
  });

  let current: WebSocket | null = null;
  function serve(client: WebSocket): void {
    // One phone, one page: two would pull its keyboard and microphone apart.
    current?.close(OPENED_ELSEWHERE, "opened elsewhere");
    current = client;
    new PageConnection(client, computer);
  }

  await listen(http, port);
  const bound = http.address();
  if (typeof bound !== "object" || !bound) throw new Error("The server has no port.");
  return {
    address: `http://localhost:${bound.port}`,
    reload: () => current?.send(encodePacket({ type: "reload" } satisfies ToPage)),
    async close() {
      for (const client of sockets.clients) client.terminate();
      http.closeAllConnections();
      await new Promise((resolve) => http.close(resolve));
    },
  };
}

function isOwn(request: IncomingMessage): boolean {
  const { host = "", origin } = request.headers;
  if (!/^(localhost|127\.0\.0\.1)(:\d+)?$/.test(host)) return false;
  if (origin !== undefined) return origin === `http://${host}`;
  // Pictures and scripts are fetched without an origin; a link from anywhere may open the phone.
  const site = request.headers["sec-fetch-site"] ?? "none";
  return (
    ["none", "same-origin"].includes(site as string) ||
    request.headers["sec-fetch-dest"] === "document"
  );
}

/** Safari plays no video that it cannot fetch in parts. Whatever else is asked gets the whole file. */
function partOf(range = "", size: number): { start: number; end: number } | null {
  const [, first, last] = /^bytes=(\d+)-(\d*)$/.exec(range) ?? [];
  const start = Number(first ?? Number.NaN);
  const end = Math.min(size, last ? Number(last) + 1 : size);
  return start < end ? { start, end } : null;
}

function fileFor(folder: string, url: string): string | null {
  let path: string;
  try {
    path = decodeURIComponent(new URL(url, "http://localhost").pathname);
  } catch {
    return null;
  }
  const file = normalize(join(folder, path === "/" ? "index.html" : path));
  return file.startsWith(folder + sep) && !file.includes("\0") ? file : null;
}

function listen(http: Server, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    http.once("error", reject);
    http.listen(port, "127.0.0.1", resolve);
  });
}
