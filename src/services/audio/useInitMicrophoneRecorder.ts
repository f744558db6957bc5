import { useEffect } from "react";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { audioExceptionMessages } from "../../i18n/audioExceptionMessages";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { microphoneRecorderService } from "./microphoneRecorderService";
import { microphoneRecorderStateActions } from "./microphoneRecorderStore";

// Publish the microphone's state to the other app (keyboard or main app). This listener is outside
// the hook, because the keyboard releases its microphone only after its components have unmounted.
microphoneRecorderService.addListener("onStateChange", (state) =>
  fireAndForget(microphoneRecorderStateActions.replaceMicrophoneRecorderState(state)),
);

/**
 * Subscribes to the native recorder's events while the component is mounted, and shows a toast when
 * the microphone fails.
 */
export function useInitMicrophoneRecorder(): void {
  useEffect(() => {
    microphoneRecorderService.initialize();
    const subscription = microphoneRecorderService.addListener("onFailure", (code) =>
      GlobalToast.error(audioExceptionMessages(code)),
    );
    return () => {
      microphoneRecorderService.destroy();
      subscription.remove();
    };
  }, []);
}
