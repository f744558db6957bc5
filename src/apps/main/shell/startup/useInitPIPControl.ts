import { useEffect } from "react";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { pipControlService } from "../../../../services/audio/pictureInPicture/pipControlService";
import { usePIPControlState } from "../../../../services/audio/pictureInPicture/pipControlStore";
import { showKeepActiveModeSheet } from "../../screens/keepActive/showKeepActiveModeSheet";

/** Follows the state of the picture-in-picture window that keeps the main app ready on iOS. */
export function useInitPIPControl(): void {
  useEffect(() => {
    if (!IS_IOS) return;
    const subscriptions = [
      pipControlService.addListener("onStateChange", (state) => usePIPControlState.setState(state)),
      pipControlService.addListener("onRestoreRequested", showKeepActiveModeSheet),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);
}
