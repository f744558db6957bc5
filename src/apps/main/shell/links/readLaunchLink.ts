import { Linking } from "react-native";
import { AppLaunchModule } from "../../../../foundation/native/AppLaunchModule";
import { usedCredentials } from "../signIn/usedCredentials";
import { DEEP_LINK_SCHEME, parseDeepLink } from "./parseDeepLink";

/**
 * Returns the deep link that launched the app, or null. If Android has killed the app's process,
 * React Native reports the previous launch link again when the user returns to the app. That link
 * is ignored.
 */
export async function readLaunchLink(): Promise<string | null> {
  const link = await Linking.getInitialURL();
  if (!link?.startsWith(DEEP_LINK_SCHEME)) return null;
  const launchInfo = await readLaunchInfo();
  if (launchInfo) return launchInfo.launchURL === link ? link : null;
  // This device can't tell whether the link is new, so ignore it if its credentials have been used
  // before. Otherwise, an old sign-in link could sign the next user in to the previous user's
  // account.
  return (await usedCredentials.has(parseDeepLink(link).params)) ? null : link;
}

async function readLaunchInfo() {
  const result = await AppLaunchModule?.getLaunchInfo().catch(() => undefined);
  return result?.data?.info;
}
