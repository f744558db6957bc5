import { useEffect } from "react";
import { AppState } from "react-native";
import { resetNavigation } from "../navigation/resetNavigation";

/** Who leaves the app has followed the guide: the next visit begins at the first page. */
export function useResetNavigationOnBackground(): void {
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") resetNavigation();
    });
    return () => subscription.remove();
  }, []);
}
