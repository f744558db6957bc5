import { useEffect } from "react";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { audioExceptionMessages } from "../../i18n/audioExceptionMessages";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { microphoneRecorderService } from "./microphoneRecorderService";
import { microphoneRecorderStateActions } from "./microphoneRecorderStore";

// Also of a keyboard that has gone: it closes its microphone after that.
microphoneRecorderService.addListener("onStateChange", (state) =>
  fireAndForget(microphoneRecorderStateActions.replaceMicrophoneRecorderState(state)),
);

/** Listens to this app's recorder. */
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
