import { LaunchLogo } from "../LaunchLogo";
import { useResetNavigationOnBackground } from "./useResetNavigationOnBackground";

/** The page that iOS users see while the main app returns to the host app. */
export function JumpGuidePage() {
  useResetNavigationOnBackground();
  return <LaunchLogo />;
}
