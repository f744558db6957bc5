import * as v from "valibot";
import type { FormData } from "../../foundation/native/network";
import { replyWith } from "../api/replies";
import { requestService } from "../api/requestService";

const TIMEOUT = 15_000;
/** Per second of speech: a long recording takes longer, and would never get its text. */
const TIMEOUT_PER_SECOND = 1000;

const Reply = v.looseObject({
  // An empty text is one; without any the recording can be sent again.
  ...replyWith(v.looseObject({ refine_text: v.string() })).entries,
  debug: v.optional(v.unknown()),
});

export function uploadRecording(body: FormData, signal: AbortSignal, seconds: number) {
  const timeout = Math.max(TIMEOUT, seconds * TIMEOUT_PER_SECOND);
  return requestService.fetch("/ai/voice_flow", { method: "POST", body, timeout, signal }, Reply);
}
