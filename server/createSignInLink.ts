import { LOGIN_LINK } from "../src/foundation/protocol";
import type { Credentials } from "./Accounts";

/** Brings a phone back from the sign-in page, signed in. */
export const createSignInLink = (credentials: Credentials): string =>
  `${LOGIN_LINK}?${new URLSearchParams({ ...credentials })}`;
