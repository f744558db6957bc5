import { useEffect, useState } from "react";
import { AppState } from "react-native";

const getStartOfToday = () => new Date().setHours(0, 0, 0, 0);

/** When the day began, also on a page that stays open overnight. */
export function useToday(): number {
  const [today, setToday] = useState(getStartOfToday);
  useEffect(() => {
    const updateToday = () => setToday(getStartOfToday());
    const nextMidnight = new Date(today);
    nextMidnight.setDate(nextMidnight.getDate() + 1);
    const timer = setTimeout(updateToday, Math.max(0, nextMidnight.getTime() - Date.now()));
    // Timers stand still while the phone sleeps.
    const subscription = AppState.addEventListener("change", updateToday);
    return () => {
      clearTimeout(timer);
      subscription.remove();
    };
  }, [today]);
  return today;
}
