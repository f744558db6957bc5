import * as v from "valibot";
import type { FormData } from "../../foundation/native/network";
import { requestService } from "../api/requestService";
import { responseWith } from "../api/responseSchemas";

/** Longer recordings get as much time as they last: on a slow network, their upload needs it. */
const MIN_UPLOAD_TIMEOUT_MS = 15_000;

const TranscriptResponseSchema = v.looseObject({
  // An empty text is one; without any the recording can be sent again.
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
