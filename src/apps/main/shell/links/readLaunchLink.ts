import { Linking } from "react-native";
import { AppLaunchModule } from "../../../../foundation/native/AppLaunchModule";
import { usedSignIns } from "../signIn/usedSignIns";
import { parseDeepLink, SCHEME } from "./parseDeepLink";

/**
 * The link that has brought about this start. A phone names the one that opened the
 * window also when it has ended the app since, and a person comes back to it.
 */
export async function readLaunchLink(): Promise<string | null> {
  const link = await Linking.getInitialURL();
  if (!link?.startsWith(SCHEME)) return null;
  const launch = await readLaunch();
  if (launch) return launch.launchURL === link ? link : null;
  // That phone cannot tell. The next person must not get into the last one's account.
  return (await usedSignIns.has(parseDeepLink(link).params)) ? null : link;
}

async function readLaunch() {
  const answer = await AppLaunchModule?.getLaunchInfo().catch(() => undefined);
  return answer?.data?.info;
}
