import { type ReactElement, useEffect, useMemo } from "react";
import { StyleSheet } from "react-native";
import type { VoiceErrorDetails } from "../../../../foundation/native/stored/VoiceRecorderStateRecord";
import { VoiceRecorderErrorTypeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { dismissError, retryProcessing } from "../../../../keyboard-engine/recording/voiceControls";
import { RETRYABLE_VOICE_ERROR_TYPES } from "../../../../services/voice/retryableErrors";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { keyboardTouchEvent } from "../keyboardTouchEvent";
import {
  dismissImportantNotification,
  useImportantNotification,
} from "./ImportantNotificationToast";
import { defineNotice } from "./KeyboardNotice";
import { KeyboardToast } from "./KeyboardToast";
import { createIconProps, formatErrorMessage } from "./noticeAppearance";
import { ToastButton } from "./ToastButton";
import { useOnPageChange } from "./useOnPageChange";

interface VoiceError extends Partial<VoiceErrorDetails> {
  type?: VoiceRecorderErrorTypeEnum;
}

/**
 * Explains why a dictation has failed, and offers a retry if the error allows it and the recording
 * still exists. An error without a retry closes when `VoiceRecorderService` resets the dictation's
 * status.
 */
export const voiceErrorNotice = defineNotice<VoiceError>({
  useContent() {
    const type = useVoiceRecorderState((state) => state.errorType);
    const details = useVoiceRecorderState((state) => state.errorDetails);
    return useMemo(() => (type || details?.message ? { type, ...details } : null), [type, details]);
  },
  Component: VoiceErrorToast,
  dismiss: dismissError,
  allowsPaging: () => true,
});

function VoiceErrorToast({ content: { type, code, message, retryable } }: { content: VoiceError }) {
  const hasRecording = useVoiceRecorderState(({ audioId }) => Boolean(audioId));
  const canRetry = hasRecording && (retryable || RETRYABLE_VOICE_ERROR_TYPES.has(type));

  // Dismiss a closable server notification when an error replaces it. Otherwise, the notification
  // would reappear after the error.
  const isNotificationClosable = useImportantNotification()?.behavior?.closable === true;
  // biome-ignore lint/correctness/useExhaustiveDependencies: dismisses only a notification that exists when the error appears
  useEffect(() => {
    if (isNotificationClosable) dismissImportantNotification();
  }, []);

  const colors = useKeyboardColors();
  const icon = (
    <KeyboardIcon
      {...createIconProps(
        "info",
        type === VoiceRecorderErrorTypeEnum.AUTH_ERROR ? colors.info : colors.error,
      )}
    />
  );
  const errorMessage = formatErrorMessage(code, message);
  return canRetry ? (
    <RetryToast icon={icon} message={errorMessage} />
  ) : (
    <KeyboardToast icon={icon} message={errorMessage} onTouchAnywhere={dismissError} />
  );
}

/**
 * Toast with a "Retry" button. It closes when the user changes the page or presses another button.
 */
function RetryToast({ icon, message }: { icon: ReactElement; message: string }) {
  const { t } = useTranslation();
  useOnPageChange(dismissError);
  useEffect(() => {
    const subscription = keyboardTouchEvent.addListener("buttonPress", dismissError);
    return () => subscription.remove();
  }, []);
  return (
    <KeyboardToast
      icon={icon}
      message={message}
      extra={
        <ToastButton
          text={t("messages__error__retry_button")}
          style={styles.retry}
          onPress={() => fireAndForget(retryProcessing())}
        />
      }
      closable
      onClose={dismissError}
    />
  );
}

const styles = StyleSheet.create({ retry: { maxWidth: "35%" } });
