import type { IncomingMessage } from "node:http";

/** A sender of more than this many times the limit is cut off. */
const MAX_OVERSIZE_FACTOR = 8;

/**
 * The whole body, or null when it is over the limit. Even then it is read to
 * its end: a browser that is still sending would miss the answer.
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
