import * as v from "valibot";
import type { FormData } from "../../foundation/native/network";
import { replyWith } from "../api/replies";
import { requestService } from "../api/requestService";

const TIMEOUT = 15_000;

const Reply = v.looseObject({
  // An empty text is one; without any the recording can be sent again.
  ...replyWith(v.looseObject({ refine_text: v.string() })).entries,
  debug: v.optional(v.unknown()),
});

export const uploadRecording = (body: FormData, signal: AbortSignal) =>
  requestService.fetch("/ai/voice_flow", { method: "POST", body, timeout: TIMEOUT, signal }, Reply);
