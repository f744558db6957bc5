import { LaunchLogo } from "./LaunchLogo";
import { useAppRouting } from "./routing/useAppRouting";

/** The first screen. Shows the logo until the app has determined which screen to open. */
export function InitPage() {
  useAppRouting();
  return <LaunchLogo />;
}
