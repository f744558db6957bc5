import { LOGIN_LINK } from "../src/foundation/protocol";
import type { SignIn } from "./Accounts";

/** Brings a phone back from the sign-in page, signed in. */
export const signInLink = (signIn: SignIn): string =>
  `${LOGIN_LINK}?${new URLSearchParams({ ...signIn })}`;
