import * as v from "valibot";
import type { ApiReplyEnvelope } from "./apiTypes";

/** Returns the members that every response can have, or an empty object if the body is none. */
export const getResponseEnvelope = (body: unknown): ApiReplyEnvelope =>
  typeof body === "object" && body !== null ? body : {};

/** Creates the schema of a response whose `data` has the given schema. */
export const responseWith = <Schema extends v.GenericSchema>(data: Schema) =>
  v.looseObject({ data });

/**
 * Creates a schema that leaves out invalid entries of a list or record, instead of rejecting the
 * whole response.
 */
export const dropInvalidEntries = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.pipe(
    v.unknown(),
    v.transform((value) => {
      const { issues } = v.safeParse(schema, value);
      const invalidKeys = new Set(issues?.map(({ path }) => String(path?.[0].key)));
      const isValid = (key: string | number) => !invalidKeys.has(String(key));
      if (Array.isArray(value)) return value.filter((_, index) => isValid(index));
      if (typeof value !== "object" || value === null) return value;
      return Object.fromEntries(Object.entries(value).filter(([key]) => isValid(key)));
    }),
    schema,
  );

/**
 * Creates a schema for an optional value. Null becomes undefined, because the server may send null
 * for missing values.
 */
export const optionalOrNull = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.pipe(
    v.nullish(schema),
    v.transform((value) => value ?? undefined),
  );
