import { useEffect, useState } from "react";
import { AppState } from "react-native";

const getStartOfToday = () => new Date().setHours(0, 0, 0, 0);

/**
 * Returns the time at which the current day began. It changes at midnight while the page is open.
 */
export function useToday(): number {
  const [today, setToday] = useState(getStartOfToday);
  useEffect(() => {
    const updateToday = () => setToday(getStartOfToday());
    const nextMidnight = new Date(today);
    nextMidnight.setDate(nextMidnight.getDate() + 1);
    const timer = setTimeout(updateToday, Math.max(0, nextMidnight.getTime() - Date.now()));
    // Timers don't run while the device sleeps.
    const subscription = AppState.addEventListener("change", updateToday);
    return () => {
      clearTimeout(timer);
      subscription.remove();
    };
  }, [today]);
  return today;
}
