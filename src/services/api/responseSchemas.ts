import * as v from "valibot";
import type { ApiReplyEnvelope } from "./apiTypes";

/**
 * Returns the properties that every response can have. Returns an empty object if the body isn't an
 * object.
 */
export const getResponseEnvelope = (body: unknown): ApiReplyEnvelope =>
  typeof body === "object" && body !== null ? body : {};

/** Creates a schema for a response whose `data` matches the given schema. */
export const createResponseSchema = <Schema extends v.GenericSchema>(data: Schema) =>
  v.looseObject({ data });

/**
 * Creates a schema that removes invalid entries from a list or record instead of rejecting the
 * whole response.
 */
export const dropInvalidEntries = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.pipe(
    v.unknown(),
    v.transform((value) => {
      const { issues } = v.safeParse(schema, value);
      const invalidKeys = new Set(issues?.map(({ path }) => String(path?.[0].key)));
      const isValidKey = (key: string | number) => !invalidKeys.has(String(key));
      if (Array.isArray(value)) return value.filter((_, index) => isValidKey(index));
      if (typeof value !== "object" || value === null) return value;
      return Object.fromEntries(Object.entries(value).filter(([key]) => isValidKey(key)));
    }),
    schema,
  );

/**
 * Creates a schema for an optional value. Converts null to undefined, because the server may send
 * null for missing values.
 */
export const optionalOrNull = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.pipe(
    v.nullish(schema),
    v.transform((value) => value ?? undefined),
  );
