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
 * When the app returns to the foreground, older words are reloaded, because the server adds words
 * during dictations.
 */
const MAX_DICTIONARY_AGE_MS = 15_000;

/**
 * Loads the words when the page gets the focus, when the app returns to the foreground, or when the
 * device is online again. Words that have loaded are reloaded only when the app returns to the
 * foreground.
 */
export function useRefreshDictionary(): void {
  const lastLoadTimeRef = useRef(0);
  const loadIfNeeded = useCallback((isStale = false) => {
    const { hasLoaded } = useUserDictionaryState.getState();
    if (hasLoaded && !isStale) return;
    lastLoadTimeRef.current = performance.now();
    fireAndForget(userDictionaryActions.getAllWords({ disableLoading: hasLoaded }));
  }, []);
  useFocusEffect(useCallback(() => loadIfNeeded(), [loadIfNeeded]));
  useEffect(() => {
    const appStateSubscription = AppState.addEventListener("change", (state) => {
      if (state === "active")
        loadIfNeeded(performance.now() - lastLoadTimeRef.current > MAX_DICTIONARY_AGE_MS);
    });
    const networkSubscription = networkInfoService.addListener("onNetworkConnected", () => {
      const { getState, setState } = useUserDictionaryState;
      // A pending load was started without a network, and would prevent the next one.
      if (!getState().hasLoaded) setState({ loading: false });
      loadIfNeeded();
    });
    return () => {
      appStateSubscription.remove();
      networkSubscription.remove();
    };
  }, [loadIfNeeded]);
}
