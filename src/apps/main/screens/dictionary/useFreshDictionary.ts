import { useEffect } from "react";
import { AppState } from "react-native";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { userDictionaryActions } from "../../../../services/account/dictionary/userDictionaryState";

/** The server adds words while somebody dictates. */
const FRESH_FOR = 15_000;

export function useFreshDictionary(): void {
  useEffect(() => {
    let loadedAt = performance.now();
    runBeside(userDictionaryActions.getAllWords());
    const subscription = AppState.addEventListener("change", (state) => {
      if (state !== "active" || performance.now() - loadedAt <= FRESH_FOR) return;
      loadedAt = performance.now();
      runBeside(userDictionaryActions.getAllWords({ disableLoading: true }));
    });
    return () => subscription.remove();
  }, []);
}
