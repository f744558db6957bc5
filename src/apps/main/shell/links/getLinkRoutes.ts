import type { InitCheckResult } from "../firstRoute/resolveRoute";
import type { NavigationOptions } from "../navigation/goTo";
import { linkTarget } from "./linkTarget";
import type { ParsedDeepLink } from "./parseDeepLink";

export interface LinkRights {
  /** Somebody has asked here to be signed in, and the link brings all that this takes. */
  canSignIn: boolean;
  isStaff: boolean;
}

export const HOME: NavigationOptions = { name: "Main", params: { screen: "Home" } };

/** The pages that a link leads to, one after the other. */
export function getLinkRoutes(
  link: ParsedDeepLink,
  check: InitCheckResult,
  { canSignIn, isStaff }: LinkRights,
): NavigationOptions[] {
  const first: NavigationOptions[] = check.route ? [{ name: check.route }] : [];
  const target = linkTarget(link);
  const signIn: NavigationOptions[] = canSignIn ? [{ name: "Login", params: link.params }] : [];
  if (!check.isLogin) {
    if (target?.name !== "Login") return first;
    return canSignIn ? signIn : [target];
  }
  if (!check.isPermissionEnabled) return check.route ? first : [HOME];
  // The keyboard asks for that one during the onboarding, too.
  if (target?.name === "TranslationLanguage") return [...first, target];
  if (!target || !check.isOnboardingCompleted) return first;
  if (target.name === "Login") return [...first, ...signIn];
  if (target.name === "Debug" && !isStaff) return first;
  return [...first, target];
}
