import { Linking } from "react-native";
import { AppLaunchModule } from "../../../../foundation/native/AppLaunchModule";
import { usedCredentials } from "../signIn/usedCredentials";
import { DEEP_LINK_SCHEME, parseDeepLink } from "./parseDeepLink";

/**
 * The link that has brought about this start. A phone names the one that opened the
 * window also when it has ended the app since, and a person comes back to it.
 */
export async function readLaunchLink(): Promise<string | null> {
  const link = await Linking.getInitialURL();
  if (!link?.startsWith(DEEP_LINK_SCHEME)) return null;
  const launchInfo = await readLaunchInfo();
  if (launchInfo) return launchInfo.launchURL === link ? link : null;
  // That phone cannot tell. The next person must not get into the last one's account.
  return (await usedCredentials.has(parseDeepLink(link).params)) ? null : link;
}

async function readLaunchInfo() {
  const result = await AppLaunchModule?.getLaunchInfo().catch(() => undefined);
  return result?.data?.info;
}
