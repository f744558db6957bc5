import { readUserInfo } from "../auth/userInfo";
import { database } from "./database";
import { deleteRows, where } from "./sqlite/query";
import { VoiceHistoryModel } from "./VoiceHistoryModel";

/** Resolves to the path of a database file that contains only the signed-in user's dictations. */
export async function exportHistory(): Promise<string> {
  const userId = (await readUserInfo())?.auth?.user_id ?? "";
  return database.exportCopy(deleteRows(VoiceHistoryModel, [where("user_id", "!=", userId)]));
}
