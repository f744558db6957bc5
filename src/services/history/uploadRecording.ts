import * as v from "valibot";
import type { FormData } from "../../foundation/native/network";
import { requestService } from "../api/requestService";
import { responseWith } from "../api/responseSchemas";

/**
 * The timeout of an upload, unless the recording is longer. A long recording gets as much time as
 * it lasts, because its upload may take that long on a slow network.
 */
const MIN_UPLOAD_TIMEOUT_MS = 15_000;

const TranscriptResponseSchema = v.looseObject({
  // An empty text is valid. A response without a text is an error, so that the user can retry.
  ...responseWith(v.looseObject({ refine_text: v.string() })).entries,
  debug: v.optional(v.unknown()),
});

export function uploadRecording(body: FormData, signal: AbortSignal, durationSeconds: number) {
  const timeout = Math.max(MIN_UPLOAD_TIMEOUT_MS, durationSeconds * 1000);
  return requestService.fetch(
    "/ai/voice_flow",
    { method: "POST", body, timeout, signal },
    TranscriptResponseSchema,
  );
}
