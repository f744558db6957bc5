import { useEffect, useState } from "react";
import { AppState } from "react-native";

const startOfToday = () => new Date().setHours(0, 0, 0, 0);

/** When the day began, also on a page that stays open overnight. */
export function useToday(): number {
  const [today, setToday] = useState(startOfToday);
  useEffect(() => {
    const look = () => setToday(startOfToday());
    const midnight = new Date(today);
    midnight.setDate(midnight.getDate() + 1);
    const timer = setTimeout(look, Math.max(0, midnight.getTime() - Date.now()));
    // Timers stand still while the phone sleeps.
    const subscription = AppState.addEventListener("change", look);
    return () => {
      clearTimeout(timer);
      subscription.remove();
    };
  }, [today]);
  return today;
}
