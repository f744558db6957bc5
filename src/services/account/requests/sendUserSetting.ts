import type { UnsentChoices } from "../../../foundation/native/stored/UnsentChoices";
import { requestService } from "../../api/requestService";

/**
 * Sends one setting to the server. Aborts any earlier request for the same setting, so that it
 * can't overwrite the new value.
 */
export function sendUserSetting<Name extends keyof UnsentChoices>(
  name: Name,
  value: UnsentChoices[Name],
) {
  const request = { method: "POST", params: { [name]: value }, taskId: name };
  return requestService.fetch("/user/update_settings", request);
}
