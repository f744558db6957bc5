import { formatTimeForSeparateRendering } from "./usageFormat";
import { userUsageService } from "./userUsageService";

/** Returns the time saved so far, formatted for the live activity on iOS: "2h 5m". */
export async function formatTimeForDynamicIsland(): Promise<string> {
  const { mins_saved } = await userUsageService.getUserUsage();
  const { parts } = formatTimeForSeparateRendering((mins_saved || 0) * 60);
  return parts.map(({ value, unit }) => `${value}${unit.trim().charAt(0)}`).join(" ");
}
