import { useEffect, useState } from "react";
import { AppState } from "react-native";

/** The date as in "Wed Jan 07 2026", also on a page that stays open overnight. */
export function useToday(): string {
  const [today, setToday] = useState(() => new Date().toDateString());
  useEffect(() => {
    const look = () => setToday(new Date().toDateString());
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
