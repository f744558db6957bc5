import * as v from "valibot";
import type { FormData } from "../../foundation/native/network";
import { requestService } from "../api/requestService";
import { responseWith } from "../api/responseSchemas";

const DEFAULT_TIMEOUT_MS = 15_000;
/** Longer recordings get as much time as they last: their upload could never end within the usual timeout. */
const LONG_RECORDING_SECONDS = 60;

const TranscriptResponseSchema = v.looseObject({
  // An empty text is one; without any the recording can be sent again.
  ...responseWith(v.looseObject({ refine_text: v.string() })).entries,
  debug: v.optional(v.unknown()),
});

export function uploadRecording(body: FormData, signal: AbortSignal, durationSeconds: number) {
  const timeout =
    durationSeconds > LONG_RECORDING_SECONDS ? durationSeconds * 1000 : DEFAULT_TIMEOUT_MS;
  return requestService.fetch(
    "/ai/voice_flow",
    { method: "POST", body, timeout, signal },
    TranscriptResponseSchema,
  );
}
