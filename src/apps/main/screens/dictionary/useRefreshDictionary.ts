import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useRef } from "react";
import { AppState } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import {
  userDictionaryActions,
  useUserDictionaryState,
} from "../../../../services/account/dictionary/userDictionaryState";
import { networkInfoService } from "../../../../services/api/networkInfoService";

/**
 * Maximum age of the words when the app returns to the foreground. Older words are reloaded,
 * because the server may have added some during dictations.
 */
const MAX_DICTIONARY_AGE_MS = 15_000;

/**
 * Loads the words when the page gets the focus, when the app returns to the foreground, or when the
 * device is back online. Once they have loaded, this hook reloads them only when the app returns to
 * the foreground.
 */
export function useRefreshDictionary(): void {
  const lastLoadTimeRef = useRef(0);
  const loadWordsIfNeeded = useCallback((isStale = false) => {
    const { hasLoaded } = useUserDictionaryState.getState();
    if (hasLoaded && !isStale) return;
    lastLoadTimeRef.current = performance.now();
    fireAndForget(userDictionaryActions.getAllWords({ disableLoading: hasLoaded }));
  }, []);
  useFocusEffect(useCallback(() => loadWordsIfNeeded(), [loadWordsIfNeeded]));
  useEffect(() => {
    const appStateSubscription = AppState.addEventListener("change", (state) => {
      if (state === "active")
        loadWordsIfNeeded(performance.now() - lastLoadTimeRef.current > MAX_DICTIONARY_AGE_MS);
    });
    const networkSubscription = networkInfoService.addListener("onNetworkConnected", () => {
      const { getState, setState } = useUserDictionaryState;
      // A request that was started offline may still be pending. Reset `loading`, because it would
      // prevent a new request.
      if (!getState().hasLoaded) setState({ loading: false });
      loadWordsIfNeeded();
    });
    return () => {
      appStateSubscription.remove();
      networkSubscription.remove();
    };
  }, [loadWordsIfNeeded]);
}
