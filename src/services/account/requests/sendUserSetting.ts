import type { UnsentChoices } from "../../../foundation/native/stored/UnsentChoices";
import { requestService } from "../../api/requestService";

/** As a task, it calls off an older choice that is still on its way and could arrive last. */
export function sendUserSetting<Name extends keyof UnsentChoices>(
  name: Name,
  value: UnsentChoices[Name],
) {
  const request = { method: "POST", params: { [name]: value }, taskId: name };
  return requestService.fetch("/user/update_settings", request);
}
