import type { IncomingMessage } from "node:http";

/** Returns the URL of a request, or "/" if the URL is malformed. */
export function getRequestUrl(request: IncomingMessage): URL {
  const base = "http://localhost";
  const address = request.url ?? "/";
  return new URL(URL.canParse(address, base) ? address : "/", base);
}
