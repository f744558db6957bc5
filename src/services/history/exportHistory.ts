import { readUserInfo } from "../auth/userInfo";
import { database } from "./database";
import { deleteRows, where } from "./sqlite/query";
import { VoiceHistoryModel } from "./VoiceHistoryModel";

/** Exports the signed-in user's dictations to a new database file and returns its path. */
export async function exportHistory(): Promise<string> {
  const userId = (await readUserInfo())?.auth?.user_id ?? "";
  return database.exportCopy(deleteRows(VoiceHistoryModel, [where("user_id", "!=", userId)]));
}
