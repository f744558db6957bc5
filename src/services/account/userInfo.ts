import type { UserInfo } from "../../foundation/native/stored/UserInfo";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

/** The record that both apps share; null while nobody is signed in. */
export function readUserInfo(): Promise<UserInfo | null> {
  return sharedStorageService.getItem("userInfo");
}
