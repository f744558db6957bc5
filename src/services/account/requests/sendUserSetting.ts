import type { UnsentChoices } from "../../../foundation/native/stored/UnsentChoices";
import { requestService } from "../../api/requestService";

/**
 * Sends one setting. The `taskId` aborts an earlier request for the same setting, which could
 * otherwise arrive last.
 */
export function sendUserSetting<Name extends keyof UnsentChoices>(
  name: Name,
  value: UnsentChoices[Name],
) {
  const request = { method: "POST", params: { [name]: value }, taskId: name };
  return requestService.fetch("/user/update_settings", request);
}
