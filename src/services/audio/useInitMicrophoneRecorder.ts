import { useEffect } from "react";
import { runBeside } from "../../foundation/tasks/runBeside";
import { audioExceptionMessages } from "../../i18n/audioExceptionMessages";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { microphoneRecorderService } from "./microphoneRecorderService";
import { microphoneRecorderStateActions } from "./microphoneRecorderStore";

/** Listens to this app's recorder, and shows both apps what it does. */
export function useInitMicrophoneRecorder(): void {
  useEffect(() => {
    microphoneRecorderService.initialize();
    const subscriptions = [
      microphoneRecorderService.addListener("onStateChange", (state) =>
        runBeside(microphoneRecorderStateActions.replaceMicrophoneRecorderState(state)),
      ),
      microphoneRecorderService.addListener("onFailure", (code) =>
        GlobalToast.error(audioExceptionMessages(code)),
      ),
    ];
    return () => {
      microphoneRecorderService.destroy();
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);
}
