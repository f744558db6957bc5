import * as v from "valibot";
import type { ApiReplyEnvelope } from "./apiTypes";

/** The server's own words around every reply; of anything else nothing. */
export const getResponseEnvelope = (body: unknown): ApiReplyEnvelope =>
  typeof body === "object" && body !== null ? body : {};

/** Reads what a request asked for, which stands under "data". */
export const responseWith = <Schema extends v.GenericSchema>(data: Schema) =>
  v.looseObject({ data });

/** Leaves out the entries of a list or record that cannot be read, in place of the whole reply. */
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

/** The server may send null for what it does not have. */
export const optionalOrNull = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.pipe(
    v.nullish(schema),
    v.transform((value) => value ?? undefined),
  );
