import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useRef } from "react";
import { AppState } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import {
  userDictionaryActions,
  useUserDictionaryState,
} from "../../../../services/account/dictionary/userDictionaryState";
import { networkInfoService } from "../../../../services/api/networkInfoService";

/** The server adds words while somebody dictates. */
const MAX_DICTIONARY_AGE_MS = 15_000;

/** Reads the words at the first look, and until that has succeeded at each one and with the network. */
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
      // What is under way was begun without the network, and would keep the next load out.
      if (!getState().hasLoaded) setState({ loading: false });
      loadIfNeeded();
    });
    return () => {
      appStateSubscription.remove();
      networkSubscription.remove();
    };
  }, [loadIfNeeded]);
}
