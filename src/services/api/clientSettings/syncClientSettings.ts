import * as v from "valibot";
import type { CategoryData } from "../../../foundation/native/stored/ClientSettings";
import { requestService } from "../requestService";
import { createResponseSchema } from "../responseSchemas";

const SettingsCategorySchema = v.object({
  updated_at: v.nullish(v.number(), 0),
  data: v.nullish(v.record(v.string(), v.unknown())),
});
/**
 * Replaces an invalid category with undefined, so that the other categories can still be read. The
 * server may also send categories that this version doesn't know.
 */
const ClientSettingsResponseSchema = createResponseSchema(
  v.record(v.string(), v.fallback(v.optional(SettingsCategorySchema), undefined)),
);

/**
 * The server's settings of one category. `data` is missing if the server has no settings of this
 * category.
 */
export interface ServerCategory {
  updated_at: number;
  data?: CategoryData | null;
}

/**
 * Sends the local version numbers. Resolves to the server's settings, or to null after an error.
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
