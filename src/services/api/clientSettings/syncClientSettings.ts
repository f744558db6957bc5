import * as v from "valibot";
import type { CategoryData } from "../../../foundation/native/stored/ClientSettings";
import { requestService } from "../requestService";
import { responseWith } from "../responseSchemas";

const CategorySchema = v.object({
  updated_at: v.nullish(v.number(), 0),
  data: v.nullish(v.record(v.string(), v.unknown())),
});
/**
 * An invalid category becomes undefined, so that the others can still be read. It may be one that
 * this version doesn't know.
 */
const ClientSettingsResponseSchema = responseWith(
  v.record(v.string(), v.fallback(v.optional(CategorySchema), undefined)),
);

/** The server's settings of one category. `data` is missing if the server has none. */
export interface ServerCategory {
  updated_at: number;
  data?: CategoryData | null;
}

/**
 * Sends the versions that this device has, and returns the server's settings, or null after an
 * error.
 */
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
