import { MORVEX_EMAIL } from "../../foundation/appConstants";
import type { UserInfo } from "../../foundation/native/stored/UserInfo";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

/** Reads the user record that both apps share; null if the user is signed out. */
export function readUserInfo(): Promise<UserInfo | null> {
  return sharedStorageService.getItem("userInfo");
}

/**
 * Whether a staff account is signed in. Only an e-mail address from the server counts, because
 * anyone can change the address in a sign-in link. `created_at` marks records that the server has
 * sent.
 */
export async function isMorvexUser(): Promise<boolean> {
  const { auth, created_at, email } = (await readUserInfo()) ?? {};
  return Boolean(auth && created_at && email?.endsWith(MORVEX_EMAIL));
}
