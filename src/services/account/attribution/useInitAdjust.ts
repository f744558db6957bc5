import { useEffect } from "react";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { useUserInfoState } from "../userInfoState";
import { adjustActions } from "./adjustActions";

/**
 * Starts the install attribution. While the user is signed in, adds their `adjust_user_key` to all
 * reported events.
 */
export function useInitAdjust(): void {
  useEffect(() => {
    fireAndForget(adjustActions.initAdjust());
    fireAndForget(adjustActions.getGoogleAdId());
  }, []);

  const adjustUserKey = useUserInfoState((user) => user.adjust_user_key);
  useEffect(() => {
    fireAndForget(
      adjustUserKey
        ? adjustActions.setAdjustUserKey(adjustUserKey)
        : adjustActions.clearAdjustUserKey(),
    );
  }, [adjustUserKey]);
}
