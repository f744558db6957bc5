import { MORVEX_EMAIL } from "../../foundation/appConstants";
import type { UserInfo } from "../../foundation/native/stored/UserInfo";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

/**
 * Reads the user record from the storage that both apps share. Returns null if the user is signed
 * out.
 */
export function readUserInfo(): Promise<UserInfo | null> {
  return sharedStorageService.getItem("userInfo");
}

/**
 * Whether a staff member is signed in. The address in a sign-in link can be forged, so only an
 * e-mail address from the server counts. Records from the server have a `created_at`.
 */
export async function isMorvexUser(): Promise<boolean> {
  const { auth, created_at, email } = (await readUserInfo()) ?? {};
  return Boolean(auth && created_at && email?.endsWith(MORVEX_EMAIL));
}
