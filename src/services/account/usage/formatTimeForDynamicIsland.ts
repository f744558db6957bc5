import { formatTimeForSeparateRendering } from "./usageFormat";
import { userUsageService } from "./userUsageService";

/**
 * Returns the total time that the user has saved, such as "2h 5m", for the Dynamic Island on iOS.
 */
export async function formatTimeForDynamicIsland(): Promise<string> {
  const { mins_saved } = await userUsageService.getUserUsage();
  const { parts } = formatTimeForSeparateRendering((mins_saved || 0) * 60);
  return parts.map(({ value, unit }) => `${value}${unit.trim().charAt(0)}`).join(" ");
}
