import { useEffect } from "react";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { IS_ANDROID } from "../../foundation/platformConstants";
import { runBeside } from "../../foundation/tasks/runBeside";
import { userUsageActions } from "../account/usage/userUsageState";
import { importantNotificationActions } from "./importantNotificationStore";
import { voiceRecorderService } from "./voiceRecorderService";
import { useVoiceRecorderState, voiceRecorderStateActions } from "./voiceRecorderStore";

/** Connects this app's dictation session with what the screens of both apps see. */
export function useInitVoiceRecorder(): void {
  useEffect(() => {
    voiceRecorderService.initialize();
    const subscriptions = [
      voiceRecorderService.addListener("onStateChange", (state) =>
        voiceRecorderStateActions.replaceVoiceRecorderState(state),
      ),
      voiceRecorderService.addListener("onImportantNotification", (notification) =>
        importantNotificationActions.receiveImportantNotification(notification),
      ),
    ];
    return () => {
      // The keyboard hides and shows often: its connection stays.
      voiceRecorderService.destroy(!IS_ANDROID);
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);

  const isSuccess = useVoiceRecorderState(
    ({ status }) => status === VoiceRecorderStatusEnum.SUCCESS,
  );
  useEffect(() => {
    if (isSuccess) runBeside(userUsageActions.refreshUserUsage());
  }, [isSuccess]);
}
