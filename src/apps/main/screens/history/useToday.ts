import { useEffect, useState } from "react";
import { AppState } from "react-native";

const getStartOfToday = () => new Date().setHours(0, 0, 0, 0);

/** Returns the start of the current day as a timestamp. Updates it at midnight. */
export function useToday(): number {
  const [today, setToday] = useState(getStartOfToday);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const updateToday = () => {
      setToday(getStartOfToday());
      // Restart the timer even if the day hasn't changed: if the device's clock was set back, the
      // timer has fired before midnight.
      clearTimeout(timer);
      timer = setTimeout(updateToday, new Date().setHours(24, 0, 0, 0) - Date.now());
    };
    updateToday();
    // Also update when the app returns to the foreground, because timers don't run while the device
    // sleeps.
    const subscription = AppState.addEventListener("change", updateToday);
    return () => {
      clearTimeout(timer);
      subscription.remove();
    };
  }, []);
  return today;
}
