import { useEffect } from "react";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { IS_ANDROID } from "../../foundation/platformConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { userUsageActions } from "../account/usage/userUsageState";
import { useDictation } from "./dictation";
import { importantNotificationActions } from "./importantNotificationStore";
import { voiceRecorderService } from "./voiceRecorderService";

const { SUCCESS } = VoiceRecorderStatusEnum;

/**
 * Runs the voice recorder service while the component is mounted, and refreshes the usage
 * statistics after each successful dictation.
 */
export function useInitVoiceRecorder(): void {
  useEffect(() => {
    voiceRecorderService.initialize();
    const subscription = voiceRecorderService.addListener(
      "onImportantNotification",
      importantNotificationActions.receiveImportantNotification,
    );
    return () => {
      // On Android, keep the WebSocket connection open, because the keyboard is often hidden and
      // shown again.
      voiceRecorderService.destroy(!IS_ANDROID);
      subscription.remove();
    };
  }, []);

  const hasReceivedText = useDictation(({ status, isRemote }) => status === SUCCESS && !isRemote);
  useEffect(() => {
    if (hasReceivedText) fireAndForget(userUsageActions.refreshUserUsage());
  }, [hasReceivedText]);
}
