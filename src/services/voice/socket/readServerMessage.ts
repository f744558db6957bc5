import * as v from "valibot";
import { TalvoranWebSocketServerErrorCodeEnum } from "../../../foundation/protocol";
import { importantNotificationReader } from "../../api/importantNotificationReader";
import { optional } from "../../api/replies";
import type { ServerFailure, ServerVoiceMessage } from "./voiceMessages";

const Result = v.looseObject({ audio_id: v.string(), refined_text: v.string() });

const Failure = v.looseObject({
  audio_id: optional(v.string()),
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

const Frame = v.looseObject({
  K: optional(v.string()),
  V: optional(v.looseObject({})),
  data_key: optional(v.string()),
  data: optional(v.looseObject({})),
});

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
  const payload = received.V ?? received.data;
  if (!kind || !payload) throw new Error("The message has no kind or no payload.");
  const serverTime = typeof payload.server_t === "number" ? payload.server_t : undefined;
  const { success, output } = v.safeParse(READERS[kind] ?? v.unknown(), payload);
  if (success) return { message: { [kind]: output }, serverTime };
  if (READERS[kind] !== Result) throw new Error(`A message "${kind}" cannot be read.`);
  return { message: { error: unreadableResult(payload) }, serverTime };
}

const unreadableResult = ({ audio_id }: { audio_id?: unknown }): ServerFailure => ({
  ...(typeof audio_id === "string" && { audio_id }),
  code: TalvoranWebSocketServerErrorCodeEnum.UNKNOWN_ERROR,
});
