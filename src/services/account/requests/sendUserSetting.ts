import { requestService } from "../../api/requestService";

export interface UserSettings {
  "user_info.locale": string;
  "translation_settings.target_languages": string[];
}

/** As a task, it calls off an older choice that is still on its way and could arrive last. */
export function sendUserSetting<Name extends keyof UserSettings>(
  name: Name,
  value: UserSettings[Name],
) {
  const request = { method: "POST", params: { [name]: value }, taskId: name };
  return requestService.fetch("/user/update_settings", request);
}
