import * as v from "valibot";
import type { UserInfo } from "../../../foundation/native/stored/UserInfo";
import { optional, readable, replyWith } from "../../api/replies";
import { requestService } from "../../api/requestService";

const Platform = optional(v.looseObject({ completed: optional(v.boolean()) }));

const UserRecord = v.looseObject({
  user_id: optional(v.string()),
  email: optional(v.string()),
  client_user_id: optional(v.string()),
  created_at: optional(v.string()),
  locale: optional(v.string()),
  onboarding: optional(v.looseObject({ android: Platform, ios: Platform })),
  translation_settings: optional(
    v.looseObject({ target_languages: optional(v.array(v.string())) }),
  ),
  adjust_user_key: optional(v.string()),
  rsa_public_key: optional(v.string()),
});

/** What the server knows of the account; null without an answer that can be used. */
export async function fetchUserRecord(): Promise<UserInfo | null> {
  const reply = await requestService.fetch(
    "/user/get_user_info",
    {},
    replyWith(readable(UserRecord)),
  );
  if (!reply.success) return null;
  // Nobody but a sign-in brings credentials.
  const { auth: _, ...record } = reply.data.data;
  return record;
}
