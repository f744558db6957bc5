import { Linking } from "react-native";
import { AppLaunchModule } from "../../../../foundation/native/AppLaunchModule";
import { usedCredentials } from "../signIn/usedCredentials";
import { DEEP_LINK_SCHEME, parseDeepLink } from "./parseDeepLink";

/**
 * Returns the link that has started the app, or null. When the user returns to the app after
 * Android has ended its process, React Native reports the previous link again; that one is ignored.
 */
export async function readLaunchLink(): Promise<string | null> {
  const link = await Linking.getInitialURL();
  if (!link?.startsWith(DEEP_LINK_SCHEME)) return null;
  const launchInfo = await readLaunchInfo();
  if (launchInfo) return launchInfo.launchURL === link ? link : null;
  // This device doesn't report which link has started the app. A sign-in link that was used before
  // is ignored, so that it can't sign the next user in to the previous user's account.
  return (await usedCredentials.has(parseDeepLink(link).params)) ? null : link;
}

async function readLaunchInfo() {
  const result = await AppLaunchModule?.getLaunchInfo().catch(() => undefined);
  return result?.data?.info;
}
