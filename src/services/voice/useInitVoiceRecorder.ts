import { useEffect } from "react";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { IS_ANDROID } from "../../foundation/platformConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { userUsageActions } from "../account/usage/userUsageState";
import { useDictation } from "./dictation";
import { importantNotificationActions } from "./importantNotificationStore";
import { voiceRecorderService } from "./voiceRecorderService";

const { SUCCESS } = VoiceRecorderStatusEnum;

/** Lets this app dictate. What it does is told to both apps by voiceRecorderStore.ts. */
export function useInitVoiceRecorder(): void {
  useEffect(() => {
    voiceRecorderService.initialize();
    const subscription = voiceRecorderService.addListener(
      "onImportantNotification",
      importantNotificationActions.receiveImportantNotification,
    );
    return () => {
      // The keyboard hides and shows often: its connection stays.
      voiceRecorderService.destroy(!IS_ANDROID);
      subscription.remove();
    };
  }, []);

  const hasReceivedText = useDictation(({ status, isRemote }) => status === SUCCESS && !isRemote);
  useEffect(() => {
    if (hasReceivedText) fireAndForget(userUsageActions.refreshUserUsage());
  }, [hasReceivedText]);
}
