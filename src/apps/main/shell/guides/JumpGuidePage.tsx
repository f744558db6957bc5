import { LaunchLogo } from "../LaunchLogo";
import { useResetNavigationOnBackground } from "./useResetNavigationOnBackground";

/** While the app opens the one that people have come from. */
export function JumpGuidePage() {
  useResetNavigationOnBackground();
  return <LaunchLogo />;
}
