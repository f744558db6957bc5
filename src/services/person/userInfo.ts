import { MORVEX_EMAIL } from "../../foundation/appConstants";
import type { UserInfo } from "../../foundation/native/stored/UserInfo";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

/** The record that both apps share; null while nobody is signed in. */
export function readUserInfo(): Promise<UserInfo | null> {
  return sharedStorageService.getItem("userInfo");
}

/** Whether the account belongs to the makers' staff. */
export async function isMorvexUser(): Promise<boolean> {
  return (await readUserInfo())?.auth?.email?.endsWith(MORVEX_EMAIL) ?? false;
}
