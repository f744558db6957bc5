import type { IncomingMessage } from "node:http";

/** The connection is closed if a request exceeds the limit by more than this factor. */
const MAX_OVERSIZE_FACTOR = 8;

/**
 * Returns the whole body, or null if it exceeds the limit. Such a body is read to its end, too,
 * because a browser doesn't receive the response while it is still sending.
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
