import * as v from "valibot";
import type { FormData } from "../../foundation/native/network";
import { requestService } from "../api/requestService";
import { createResponseSchema } from "../api/responseSchemas";

/**
 * Minimum upload timeout. For longer recordings, the timeout is their duration, because the upload
 * may take that long on a slow network.
 */
const MIN_UPLOAD_TIMEOUT_MS = 15_000;

const TranscriptResponseSchema = v.looseObject({
  // The transcript may be empty. If it is missing, the upload counts as failed, so that the user
  // can retry.
  ...createResponseSchema(v.looseObject({ refine_text: v.string() })).entries,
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
