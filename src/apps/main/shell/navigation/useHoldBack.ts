import { useNavigation } from "@react-navigation/native";
import { useEffect } from "react";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

const GOING_BACK = new Set(["GO_BACK", "POP", "POP_TO_TOP"]);

/**
 * Asked before its page is left by going back: `true` keeps the page. Nothing
 * holds up a reset or a way to another page, or somebody who has signed out
 * would stay on a page of the account that is gone.
 */
export function useHoldBack(hold: () => boolean): void {
  const navigation = useNavigation();
  const latest = useLatestRef(hold);
  useEffect(
    () =>
      navigation.addListener("beforeRemove", (event) => {
        // What lies further inside was asked first.
        if (event.defaultPrevented || !GOING_BACK.has(event.data.action.type)) return;
        if (latest.current()) event.preventDefault();
      }),
    [navigation, latest],
  );
}
