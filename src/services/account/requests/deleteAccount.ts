import { requestService } from "../../api/requestService";

/** Deletes the user's account permanently. `reason` is the user's feedback and may be empty. */
export const deleteAccount = (reason: string) =>
  requestService.fetch("/user/delete_account", { method: "POST", params: { reason } });
