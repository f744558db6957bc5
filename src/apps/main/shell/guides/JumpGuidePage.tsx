import { LaunchLogo } from "../LaunchLogo";
import { useRestartOnLeave } from "./useRestartOnLeave";

/** While the app opens the one that people have come from. */
export function JumpGuidePage() {
  useRestartOnLeave();
  return <LaunchLogo />;
}
