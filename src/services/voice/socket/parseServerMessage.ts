import * as v from "valibot";
import { TalvoranWebSocketServerErrorCodeEnum } from "../../../foundation/protocol";
import { OptionalImportantNotificationSchema } from "../../api/importantNotificationSchema";
import { optionalOrNull } from "../../api/responseSchemas";
import type { ServerVoiceMessage } from "./voiceMessages";

const ResultSchema = v.looseObject({ audio_id: v.string(), refined_text: v.string() });

const FailureSchema = v.looseObject({
  audio_id: v.fallback(optionalOrNull(v.string()), undefined),
  code: v.fallback(optionalOrNull(v.number()), undefined),
  detail: v.fallback(optionalOrNull(v.string()), undefined),
});

const PAYLOAD_SCHEMAS: { [kind: string]: v.GenericSchema } = {
  refine_completed: ResultSchema,
  refine_selected_text: ResultSchema,
  audio_processing_completed: ResultSchema,
  error: FailureSchema,
  transcription_error: FailureSchema,
  refine_error: FailureSchema,
  refine_selected_text_error: FailureSchema,
  audio_processing_error: FailureSchema,
  process_mode: v.looseObject({}),
  received_audio_chunk_count: v.looseObject({ index: v.number() }),
  debug_info: v.looseObject({ audio_id: v.string() }),
  important_notification: OptionalImportantNotificationSchema,
};

/** What is empty or of another kind counts as missing: the other name may hold it. */
const TypeNameSchema = v.fallback(optionalOrNull(v.pipe(v.string(), v.nonEmpty())), undefined);
const PayloadSchema = v.nullish(v.fallback(v.looseObject({}), {}));
const FrameSchema = v.looseObject({
  K: TypeNameSchema,
  V: PayloadSchema,
  data_key: TypeNameSchema,
  data: PayloadSchema,
});

/**
 * What the server says, with its payload under the name of its kind. Throws for
 * what cannot be read; a result without its text is a failure of that recording,
 * which can then be sent again. Kinds that this version does not know pass.
 */
export function parseServerMessage(frame: unknown): {
  message: ServerVoiceMessage;
  serverTime?: number;
} {
  const parsedFrame = v.parse(FrameSchema, JSON.parse(String(frame)));
  const messageType = parsedFrame.K ?? parsedFrame.data_key;
  // A server that is in trouble may say that, and no more.
  const { V, data } = parsedFrame;
  const payload = [V, data].find((item) => Object.keys(item ?? {}).length > 0) ?? V ?? data;
  if (!messageType || !payload) throw new Error("The message has no kind or no payload.");
  const serverTime = typeof payload.server_t === "number" ? payload.server_t : undefined;
  const { success, output } = v.safeParse(PAYLOAD_SCHEMAS[messageType] ?? v.unknown(), payload);
  if (success) return { message: { [messageType]: output }, serverTime };
  if (PAYLOAD_SCHEMAS[messageType] !== ResultSchema || typeof payload.audio_id !== "string")
    throw new Error(`A message "${messageType}" cannot be read.`);
  const { UNKNOWN_ERROR: code } = TalvoranWebSocketServerErrorCodeEnum;
  return { message: { error: { audio_id: payload.audio_id, code } }, serverTime };
}
