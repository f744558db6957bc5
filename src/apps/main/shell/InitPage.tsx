import { LaunchLogo } from "./LaunchLogo";
import { useAppRouting } from "./routing/useAppRouting";

/** The first page: the logo, until it is clear where to go. */
export function InitPage() {
  useAppRouting();
  return <LaunchLogo />;
}
