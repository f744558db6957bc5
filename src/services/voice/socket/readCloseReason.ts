import * as v from "valibot";
import { optional } from "../../api/replies";

const ServerTime = v.looseObject({ server_time: v.union([v.number(), v.string()]) });

const CloseReason = v.looseObject({
  code: optional(v.number()),
  reason: optional(v.string()),
  /** Only from a server that finds the phone's clock wrong. */
  detail: v.fallback(optional(ServerTime), undefined),
});

export type ServerCloseReason = v.InferOutput<typeof CloseReason>;

/** Why the server closes a connection. Throws for a reason that is none of its own. */
export const readCloseReason = (reason: string): ServerCloseReason =>
  v.parse(CloseReason, JSON.parse(reason));
