import { IS_IOS } from "../../../../foundation/platformConstants";
import type { NavigationOptions } from "../navigation/navigateTo";
import type { ParsedDeepLink } from "./parseDeepLink";

/**
 * Screens that deep links may open, keyed by path. This is an allowlist, because any web page can
 * send links to the app.
 */
const LINKABLE_PAGES: Record<string, NavigationOptions> = {
  Main: { name: "Main" },
  "Main/Home": { name: "Main", params: { screen: "Home" } },
  "Main/History": { name: "Main", params: { screen: "History" } },
  "Main/Dictionary": { name: "Main", params: { screen: "Dictionary" } },
  "Main/Account": { name: "Main", params: { screen: "Account" } },
  Login: { name: "Login" },
  Settings: { name: "Settings" },
  About: { name: "About" },
  AccountSettings: { name: "AccountSettings" },
  InterfaceLanguage: { name: "InterfaceLanguage" },
  TranslationLanguage: { name: "TranslationLanguage" },
  OutputLanguage: { name: "OutputLanguage" },
  KeyboardSettings: { name: "KeyboardSettings" },
  Debug: { name: "Debug" },
  // These guides are only needed on iOS.
  ...(IS_IOS && { SwipeBack: { name: "SwipeBack" }, SpotlightGuide: { name: "SpotlightGuide" } }),
};

export function findLinkTarget({
  mainPath,
  subPaths,
}: ParsedDeepLink): NavigationOptions | undefined {
  const pagePath = [mainPath, ...subPaths].join("/");
  return Object.hasOwn(LINKABLE_PAGES, pagePath) ? LINKABLE_PAGES[pagePath] : undefined;
}
