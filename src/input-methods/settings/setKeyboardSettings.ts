import * as v from "valibot";
import type { CategoryData } from "../../foundation/native/stored/ClientSettings";
import type { PushResult } from "../../services/api/clientSettings/CategoryHandler";
import { envelopeOf, responseWith } from "../../services/api/replies";
import { requestService } from "../../services/api/requestService";

const Settings = v.record(v.string(), v.unknown());
const Stored = responseWith(v.object({ updated_at: v.number(), keyboard_settings: Settings }));
const Conflict = v.object({ server_updated_at: v.number(), server_data: v.nullish(Settings) });

/** Writes the list of keyboards, if the server still has the version that the edit started from. */
export async function setKeyboardSettings(
  local_updated_at: number,
  keyboard_settings: CategoryData,
): Promise<PushResult> {
  const params = { local_updated_at, keyboard_settings };
  const request = { method: "POST", params };
  const reply = await requestService.fetch("/user/set_keyboard_settings", request, Stored);
  if (reply.success) {
    const { updated_at, keyboard_settings } = reply.data.data;
    return { type: "stored", updatedAt: updated_at, data: keyboard_settings };
  }
  if (reply.response?.status !== 409) return { type: "failed" };
  const { success, output } = v.safeParse(Conflict, envelopeOf(reply.data).data ?? reply.data);
  if (!success) return { type: "failed" };
  return {
    type: "conflict",
    updatedAt: output.server_updated_at,
    data: output.server_data ?? {},
  };
}
