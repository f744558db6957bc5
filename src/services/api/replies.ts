import * as v from "valibot";
import type { ApiReplyEnvelope } from "./apiTypes";

/** The server's own words around every reply; of anything else nothing. */
export const envelopeOf = (reply: unknown): ApiReplyEnvelope =>
  typeof reply === "object" && reply !== null ? reply : {};

/** Reads what a request asked for, which stands under "data". */
export const replyWith = <Schema extends v.GenericSchema>(data: Schema) => v.looseObject({ data });

/** The server may send null for what it does not have. */
export const optional = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.pipe(
    v.nullish(schema),
    v.transform((value) => value ?? undefined),
  );
