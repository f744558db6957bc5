import { MORVEX_EMAIL } from "../../foundation/appConstants";
import type { UserInfo } from "../../foundation/native/stored/UserInfo";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

/** The record that both apps share; null while nobody is signed in. */
export function readUserInfo(): Promise<UserInfo | null> {
  return sharedStorageService.getItem("userInfo");
}

/** Whether the account belongs to the makers' staff. The server's word counts before the link's. */
export async function isMorvexUser(): Promise<boolean> {
  const { auth, email } = (await readUserInfo()) ?? {};
  return Boolean(auth && (email || auth.email)?.endsWith(MORVEX_EMAIL));
}
