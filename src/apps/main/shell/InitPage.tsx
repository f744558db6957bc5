import { useFirstRoute } from "./firstRoute/useFirstRoute";
import { LaunchLogo } from "./LaunchLogo";

/** The first page: the logo, until it is clear where to go. */
export function InitPage() {
  useFirstRoute();
  return <LaunchLogo />;
}
