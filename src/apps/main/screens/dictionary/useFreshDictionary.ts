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
const FRESH_FOR = 15_000;

/** Reads the words at the first look, and until that has succeeded at each one and with the network. */
export function useFreshDictionary(): void {
  const loadedAt = useRef(0);
  const look = useCallback((isOld = false) => {
    const { isKnown } = useUserDictionaryState.getState();
    if (isKnown && !isOld) return;
    loadedAt.current = performance.now();
    fireAndForget(userDictionaryActions.getAllWords({ disableLoading: isKnown }));
  }, []);
  useFocusEffect(useCallback(() => look(), [look]));
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") look(performance.now() - loadedAt.current > FRESH_FOR);
    });
    const connection = networkInfoService.addListener("onNetworkConnected", () => {
      const { getState, setState } = useUserDictionaryState;
      // What is under way was begun without the network, and would keep the next load out.
      if (!getState().isKnown) setState({ loading: false });
      look();
    });
    return () => {
      subscription.remove();
      connection.remove();
    };
  }, [look]);
}
