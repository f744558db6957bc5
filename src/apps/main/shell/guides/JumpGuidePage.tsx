import { LaunchLogo } from "../LaunchLogo";
import { useResetNavigationOnBackground } from "./useResetNavigationOnBackground";

/** Logo screen on iOS, shown while the main app switches back to the host app. */
export function JumpGuidePage() {
  useResetNavigationOnBackground();
  return <LaunchLogo />;
}
