import { LOGIN_LINK } from "../src/foundation/protocol";
import type { Credentials } from "./Accounts";

/** Returns the link that opens the main app and signs the user in. */
export const createSignInLink = (credentials: Credentials): string =>
  `${LOGIN_LINK}?${new URLSearchParams({ ...credentials })}`;
