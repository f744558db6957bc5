import { useEffect, useState } from "react";
import { AppState } from "react-native";

const getStartOfToday = () => new Date().setHours(0, 0, 0, 0);

/** Returns the start of the current day as a timestamp. Updates it at midnight. */
export function useToday(): number {
  const [today, setToday] = useState(getStartOfToday);
  useEffect(() => {
    const updateToday = () => setToday(getStartOfToday());
    const nextMidnight = new Date(today);
    nextMidnight.setDate(nextMidnight.getDate() + 1);
    const timer = setTimeout(updateToday, Math.max(0, nextMidnight.getTime() - Date.now()));
    // Also update when the app returns to the foreground, because timers don't run while the device
    // sleeps.
    const subscription = AppState.addEventListener("change", updateToday);
    return () => {
      clearTimeout(timer);
      subscription.remove();
    };
  }, [today]);
  return today;
}
