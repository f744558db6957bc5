import { useEffect } from "react";
import { AppState } from "react-native";
import { resetNavigation } from "../navigation/resetNavigation";

/**
 * Resets the navigation when the user leaves the app, because they no longer need the guide then.
 */
export function useResetNavigationOnBackground(): void {
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") resetNavigation();
    });
    return () => subscription.remove();
  }, []);
}
