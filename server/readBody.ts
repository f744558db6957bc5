import type { IncomingMessage } from "node:http";

/** Closes the connection if a request body exceeds the size limit by more than this factor. */
const MAX_OVERSIZE_FACTOR = 8;

/**
 * Returns the request body, or null if it exceeds `limit`. Usually reads even an oversized body to
 * its end, because browsers don't read the response until they have sent the whole request.
 */
export async function readBody(request: IncomingMessage, limit: number): Promise<Buffer | null> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    if (size <= limit) chunks.push(chunk);
    else chunks.length = 0;
    if (size > limit * MAX_OVERSIZE_FACTOR) {
      request.destroy();
      break;
    }
  }
  return size > limit ? null : Buffer.concat(chunks);
}
