import * as v from "valibot";
import type { CategoryData } from "../../foundation/native/stored/ClientSettings";
import type { PushResult } from "../../services/api/clientSettings/CategoryHandler";
import { requestService } from "../../services/api/requestService";
import { createResponseSchema, getResponseEnvelope } from "../../services/api/responseSchemas";

const KeyboardSettingsSchema = v.record(v.string(), v.unknown());
const ResponseSchema = createResponseSchema(
  v.object({ updated_at: v.number(), keyboard_settings: KeyboardSettingsSchema }),
);
const ConflictSchema = v.object({
  server_updated_at: v.number(),
  server_data: v.nullish(KeyboardSettingsSchema),
});

/**
 * Sends the keyboard settings to the server. The server rejects them if its version is no longer
 * `local_updated_at`.
 */
export async function setKeyboardSettings(
  local_updated_at: number,
  keyboard_settings: CategoryData,
): Promise<PushResult> {
  const params = { local_updated_at, keyboard_settings };
  const request = { method: "POST", params };
  const response = await requestService.fetch(
    "/user/set_keyboard_settings",
    request,
    ResponseSchema,
  );
  if (response.success) {
    const { updated_at, keyboard_settings } = response.data.data;
    return { type: "stored", updatedAt: updated_at, data: keyboard_settings };
  }
  if (response.response?.status !== 409) return { type: "failed" };
  const { success, output } = v.safeParse(
    ConflictSchema,
    getResponseEnvelope(response.data).data ?? response.data,
  );
  if (!success) return { type: "failed" };
  return {
    type: "conflict",
    updatedAt: output.server_updated_at,
    data: output.server_data ?? {},
  };
}
