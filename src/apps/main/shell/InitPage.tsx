import { LaunchLogo } from "./LaunchLogo";
import { useAppRouting } from "./routing/useAppRouting";

/** The first page. It shows the logo until the app has determined which page to open. */
export function InitPage() {
  useAppRouting();
  return <LaunchLogo />;
}
