import { useEffect } from "react";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { pipControlService } from "../../../../services/audio/pictureInPicture/pipControlService";
import { usePIPControlState } from "../../../../services/audio/pictureInPicture/pipControlStore";
import { showKeepActiveModeSheet } from "../../screens/keepActive/showKeepActiveModeSheet";

/**
 * Tracks the state of the picture-in-picture window on iOS. This window keeps the main app running
 * in the background, so that it can record for the keyboard.
 */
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
