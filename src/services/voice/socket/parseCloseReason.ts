import * as v from "valibot";
import { optionalOrNull } from "../../api/responseSchemas";

const ServerTimeSchema = v.looseObject({ server_time: v.union([v.number(), v.string()]) });

const CloseReasonSchema = v.looseObject({
  code: optionalOrNull(v.number()),
  reason: optionalOrNull(v.string()),
  /** Present only if the server rejects the connection because the device's clock is wrong. */
  detail: v.fallback(optionalOrNull(ServerTimeSchema), undefined),
});

export type ServerCloseReason = v.InferOutput<typeof CloseReasonSchema>;

/**
 * Parses the reason that the server sends when it closes a connection. Throws if the format is
 * invalid.
 */
export const parseCloseReason = (reason: string): ServerCloseReason =>
  v.parse(CloseReasonSchema, JSON.parse(reason));
