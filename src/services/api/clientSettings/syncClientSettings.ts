import * as v from "valibot";
import type { CategoryData } from "../../../foundation/native/stored/ClientSettings";
import { requestService } from "../requestService";
import { responseWith } from "../responseSchemas";

const CategorySchema = v.object({
  updated_at: v.nullish(v.number(), 0),
  data: v.nullish(v.record(v.string(), v.unknown())),
});
/** Of a category that cannot be read, and of those that this version does not know, nothing. */
const ClientSettingsResponseSchema = responseWith(
  v.record(v.string(), v.fallback(v.optional(CategorySchema), undefined)),
);

/** What the server has of one category; no data when it has never had any. */
export interface ServerCategory {
  updated_at: number;
  data?: CategoryData | null;
}

/** Tells the versions that this phone has, and gets the server's. Null without an answer. */
export async function syncClientSettings(
  versions: Record<string, number>,
): Promise<Record<string, ServerCategory | undefined> | null> {
  const params = Object.fromEntries(
    Object.entries(versions).map(([category, version]) => [
      category,
      { local_updated_at: version },
    ]),
  );
  const response = await requestService.fetch(
    "/user/sync_client_settings",
    { method: "POST", params },
    ClientSettingsResponseSchema,
  );
  return response.success ? response.data.data : null;
}
