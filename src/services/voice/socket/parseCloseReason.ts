import * as v from "valibot";
import { optionalOrNull } from "../../api/responseSchemas";

const ServerTimeSchema = v.looseObject({ server_time: v.union([v.number(), v.string()]) });

const CloseReasonSchema = v.looseObject({
  code: optionalOrNull(v.number()),
  reason: optionalOrNull(v.string()),
  /** Only from a server that finds the phone's clock wrong. */
  detail: v.fallback(optionalOrNull(ServerTimeSchema), undefined),
});

export type ServerCloseReason = v.InferOutput<typeof CloseReasonSchema>;

/** Why the server closes a connection. Throws for a reason that is none of its own. */
export const parseCloseReason = (reason: string): ServerCloseReason =>
  v.parse(CloseReasonSchema, JSON.parse(reason));
