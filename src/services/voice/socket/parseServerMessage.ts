import * as v from "valibot";
import { TalvoranWebSocketServerErrorCodeEnum } from "../../../foundation/protocol";
import { OptionalImportantNotificationSchema } from "../../api/importantNotificationSchema";
import { optionalOrNull } from "../../api/responseSchemas";
import type { ServerVoiceMessage } from "./voiceMessages";

const RefineResultSchema = v.looseObject({ audio_id: v.string(), refined_text: v.string() });

const ServerFailureSchema = v.looseObject({
  audio_id: v.fallback(optionalOrNull(v.string()), undefined),
  code: v.fallback(optionalOrNull(v.number()), undefined),
  detail: v.fallback(optionalOrNull(v.string()), undefined),
});

const PAYLOAD_SCHEMAS: { [kind: string]: v.GenericSchema } = {
  refine_completed: RefineResultSchema,
  refine_selected_text: RefineResultSchema,
  audio_processing_completed: RefineResultSchema,
  error: ServerFailureSchema,
  transcription_error: ServerFailureSchema,
  refine_error: ServerFailureSchema,
  refine_selected_text_error: ServerFailureSchema,
  audio_processing_error: ServerFailureSchema,
  process_mode: v.looseObject({}),
  received_audio_chunk_count: v.looseObject({ index: v.number() }),
  debug_info: v.looseObject({ audio_id: v.string() }),
  important_notification: OptionalImportantNotificationSchema,
};

/**
 * The type of a message. Empty or invalid values count as missing, because the type and the payload
 * may be in the older fields `data_key` and `data` instead of `K` and `V`.
 */
const MessageTypeSchema = v.fallback(optionalOrNull(v.pipe(v.string(), v.nonEmpty())), undefined);
const MessagePayloadSchema = v.nullish(v.fallback(v.looseObject({}), {}));
const ServerMessageSchema = v.looseObject({
  K: MessageTypeSchema,
  V: MessagePayloadSchema,
  data_key: MessageTypeSchema,
  data: MessagePayloadSchema,
});

/**
 * Parses a message from the server. The returned `message` contains the payload, keyed by the
 * message's type. Accepts unknown types, but throws if the message is invalid. A result without a
 * transcript is converted to an error, so that the user can retry.
 */
export function parseServerMessage(frame: unknown): {
  message: ServerVoiceMessage;
  serverTime?: number;
} {
  const parsedFrame = v.parse(ServerMessageSchema, JSON.parse(String(frame)));
  const messageType = parsedFrame.K ?? parsedFrame.data_key;
  // Prefer a payload that isn't empty. Accept an empty one, because error messages may have no
  // details.
  const { V, data } = parsedFrame;
  const payload = [V, data].find((item) => Object.keys(item ?? {}).length > 0) ?? V ?? data;
  if (!messageType || !payload) throw new Error("The server's message has no type or no payload.");
  const serverTime = typeof payload.server_t === "number" ? payload.server_t : undefined;
  const { success, output } = v.safeParse(PAYLOAD_SCHEMAS[messageType] ?? v.unknown(), payload);
  if (success) return { message: { [messageType]: output }, serverTime };
  if (PAYLOAD_SCHEMAS[messageType] !== RefineResultSchema || typeof payload.audio_id !== "string")
    throw new Error(`The server's message "${messageType}" has an invalid payload.`);
  const { UNKNOWN_ERROR: code } = TalvoranWebSocketServerErrorCodeEnum;
  return { message: { error: { audio_id: payload.audio_id, code } }, serverTime };
}
