import * as v from "valibot";
import type { FormData } from "../../foundation/native/network";
import { responseWith } from "../api/replies";
import { requestService } from "../api/requestService";

const TIMEOUT = 15_000;
/** Longer recordings get as much time as they last: their upload could never end within the usual timeout. */
const LONG_RECORDING_SECONDS = 60;

const Reply = v.looseObject({
  // An empty text is one; without any the recording can be sent again.
  ...responseWith(v.looseObject({ refine_text: v.string() })).entries,
  debug: v.optional(v.unknown()),
});

export function uploadRecording(body: FormData, signal: AbortSignal, seconds: number) {
  const timeout = seconds > LONG_RECORDING_SECONDS ? seconds * 1000 : TIMEOUT;
  return requestService.fetch("/ai/voice_flow", { method: "POST", body, timeout, signal }, Reply);
}
