import { LaunchLogo } from "../LaunchLogo";
import { useResetNavigationOnBackground } from "./useResetNavigationOnBackground";

/**
 * Logo screen on iOS, shown while the main app switches back to the app that the user was typing
 * in.
 */
export function JumpGuidePage() {
  useResetNavigationOnBackground();
  return <LaunchLogo />;
}
