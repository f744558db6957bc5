import { useEffect } from "react";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { audioExceptionMessages } from "../../i18n/audioExceptionMessages";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { microphoneRecorderService } from "./microphoneRecorderService";
import { microphoneRecorderStateActions } from "./microphoneRecorderStore";

// Publishes the state of the microphone to the other app. This listener is never removed, because a
// keyboard closes its microphone only after its components were unmounted.
microphoneRecorderService.addListener("onStateChange", (state) =>
  fireAndForget(microphoneRecorderStateActions.replaceMicrophoneRecorderState(state)),
);

/** Receives the events of the native recorder, and shows a toast when the microphone fails. */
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
