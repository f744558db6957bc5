import type { NavigationOptions } from "../navigation/navigateTo";
import type { InitCheckResult } from "../routing/resolveRoute";
import { findLinkTarget } from "./findLinkTarget";
import type { ParsedDeepLink } from "./parseDeepLink";

export interface LinkPermissions {
  /**
   * Whether the link may sign the user in. This requires that the user has recently pressed a
   * sign-in button, and that the link contains all credentials.
   */
  canSignIn: boolean;
  isStaff: boolean;
}

export const HOME_ROUTE: NavigationOptions = { name: "Main", params: { screen: "Home" } };

/** Returns the screens to open for a link, in order. */
export function getLinkRoutes(
  link: ParsedDeepLink,
  initCheck: InitCheckResult,
  { canSignIn, isStaff }: LinkPermissions,
): NavigationOptions[] {
  const requiredRoutes: NavigationOptions[] = initCheck.route ? [{ name: initCheck.route }] : [];
  const target = findLinkTarget(link);
  const signInRoutes: NavigationOptions[] = canSignIn
    ? [{ name: "Login", params: link.params }]
    : [];
  if (!initCheck.isLogin) {
    if (target?.name !== "Login") return requiredRoutes;
    return canSignIn ? signInRoutes : [target];
  }
  if (!initCheck.isPermissionEnabled) return initCheck.route ? requiredRoutes : [HOME_ROUTE];
  // The keyboard also links to this screen during the onboarding.
  if (target?.name === "TranslationLanguage") return [...requiredRoutes, target];
  if (!target || !initCheck.isOnboardingCompleted) return requiredRoutes;
  if (target.name === "Login") return [...requiredRoutes, ...signInRoutes];
  if (target.name === "Debug" && !isStaff) return requiredRoutes;
  return [...requiredRoutes, target];
}
