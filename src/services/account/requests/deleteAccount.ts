import { requestService } from "../../api/requestService";

/** Deletes the account permanently. `reason` may be empty. */
export const deleteAccount = (reason: string) =>
  requestService.fetch("/user/delete_account", { method: "POST", params: { reason } });
