import { MORVEX_EMAIL } from "../../foundation/appConstants";
import type { UserInfo } from "../../foundation/native/stored/UserInfo";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

/** The record that both apps share; null while nobody is signed in. */
export function readUserInfo(): Promise<UserInfo | null> {
  return sharedStorageService.getItem("userInfo");
}

/**
 * Whether a staff account is signed in. Only a record that the server has sent counts, and
 * `created_at` marks it: anybody can change the e-mail address in a sign-in link.
 */
export async function isMorvexUser(): Promise<boolean> {
  const { auth, created_at, email } = (await readUserInfo()) ?? {};
  return Boolean(auth && created_at && email?.endsWith(MORVEX_EMAIL));
}
