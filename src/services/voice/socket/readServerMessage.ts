import * as v from "valibot";
import { TalvoranWebSocketServerErrorCodeEnum } from "../../../foundation/protocol";
import { importantNotificationReader } from "../../api/importantNotificationReader";
import { optional } from "../../api/replies";
import type { ServerVoiceMessage } from "./voiceMessages";

const Result = v.looseObject({ audio_id: v.string(), refined_text: v.string() });

const Failure = v.looseObject({
  audio_id: v.fallback(optional(v.string()), undefined),
  code: v.fallback(optional(v.number()), undefined),
  detail: v.fallback(optional(v.string()), undefined),
});

const READERS: { [kind: string]: v.GenericSchema } = {
  refine_completed: Result,
  refine_selected_text: Result,
  audio_processing_completed: Result,
  error: Failure,
  transcription_error: Failure,
  refine_error: Failure,
  refine_selected_text_error: Failure,
  audio_processing_error: Failure,
  process_mode: v.looseObject({}),
  received_audio_chunk_count: v.looseObject({ index: v.number() }),
  debug_info: v.looseObject({ audio_id: v.string() }),
  important_notification: importantNotificationReader,
};

/** What is empty or of another kind counts as missing: the other name may hold it. */
const Name = v.fallback(optional(v.pipe(v.string(), v.nonEmpty())), undefined);
const Payload = v.nullish(v.fallback(v.looseObject({}), {}));
const Frame = v.looseObject({ K: Name, V: Payload, data_key: Name, data: Payload });

/**
 * What the server says, with its payload under the name of its kind. Throws for
 * what cannot be read; a result without its text is a failure of that recording,
 * which can then be sent again. Kinds that this version does not know pass.
 */
export function readServerMessage(frame: unknown): {
  message: ServerVoiceMessage;
  serverTime?: number;
} {
  const received = v.parse(Frame, JSON.parse(String(frame)));
  const kind = received.K ?? received.data_key;
  // A server that is in trouble may say that, and no more.
  const { V, data } = received;
  const payload = [V, data].find((each) => Object.keys(each ?? {}).length > 0) ?? V ?? data;
  if (!kind || !payload) throw new Error("The message has no kind or no payload.");
  const serverTime = typeof payload.server_t === "number" ? payload.server_t : undefined;
  const { success, output } = v.safeParse(READERS[kind] ?? v.unknown(), payload);
  if (success) return { message: { [kind]: output }, serverTime };
  if (READERS[kind] !== Result || typeof payload.audio_id !== "string")
    throw new Error(`A message "${kind}" cannot be read.`);
  const { UNKNOWN_ERROR: code } = TalvoranWebSocketServerErrorCodeEnum;
  return { message: { error: { audio_id: payload.audio_id, code } }, serverTime };
}
