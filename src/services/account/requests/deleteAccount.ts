import { requestService } from "../../api/requestService";

/** Closes the account for good. The reason may be empty. */
export const deleteAccount = (reason: string) =>
  requestService.fetch("/user/delete_account", { method: "POST", params: { reason } });
