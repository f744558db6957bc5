import { useEffect } from "react";
import { runBeside } from "../../../foundation/tasks/runBeside";
import { useUserInfoState } from "../userInfoState";
import { adjustActions } from "./adjustActions";

/** Starts the attribution, and lets it know the person's own key while they are signed in. */
export function useInitAdjust(): void {
  useEffect(() => {
    runBeside(adjustActions.initAdjust());
    runBeside(adjustActions.getGoogleAdId());
  }, []);

  const key = useUserInfoState((user) => user.adjust_user_key);
  useEffect(() => {
    runBeside(key ? adjustActions.setAdjustUserKey(key) : adjustActions.clearAdjustUserKey());
  }, [key]);
}
