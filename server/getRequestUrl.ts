import type { IncomingMessage } from "node:http";

/** Some that no browser sends cannot be read: they count as the root. */
export function getRequestUrl(request: IncomingMessage): URL {
  const base = "http://localhost";
  const address = request.url ?? "/";
  return new URL(URL.canParse(address, base) ? address : "/", base);
}
