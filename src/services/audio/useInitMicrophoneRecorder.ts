import { useEffect } from "react";
import { microphoneRecorderService } from "./microphoneRecorderService";
import { microphoneRecorderStateActions } from "./microphoneRecorderStore";

/** Listens to this app's recorder, and shows both apps what it does. */
export function useInitMicrophoneRecorder(): void {
  useEffect(() => {
    microphoneRecorderService.initialize();
    const subscription = microphoneRecorderService.addListener("onStateChange", (state) => {
      microphoneRecorderStateActions.replaceMicrophoneRecorderState(state).catch((error) => {
        console.error("useInitMicrophoneRecorder: the state was not shared", error);
      });
    });
    return () => {
      microphoneRecorderService.destroy();
      subscription.remove();
    };
  }, []);
}
