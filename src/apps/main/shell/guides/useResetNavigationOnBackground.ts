import { useEffect } from "react";
import { AppState } from "react-native";
import { resetNavigation } from "../navigation/resetNavigation";

/** Closes the guide when the app goes to the background, because the user no longer needs it. */
export function useResetNavigationOnBackground(): void {
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") resetNavigation();
    });
    return () => subscription.remove();
  }, []);
}
