import { type ReactElement, useEffect } from "react";
import { StyleSheet } from "react-native";
import type { ImportantNotificationPart } from "../../../../foundation/native/stored/ImportantNotification";
import { VoiceRecorderErrorTypeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { useTranslation } from "../../../../i18n/i18n";
import { retryProcessing } from "../../../../keyboard-engine/recording/retryProcessing";
import { importantNotificationActions } from "../../../../services/voice/importantNotificationStore";
import { RETRYABLE_VOICE_ERROR_TYPES } from "../../../../services/voice/retryableErrors";
import {
  useVoiceRecorderState,
  voiceRecorderStateActions,
} from "../../../../services/voice/voiceRecorderStore";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { keyboardTouchEvent } from "../keyboardTouchEvent";
import { KeyboardToast } from "./KeyboardToast";
import { iconProps, withCode } from "./noticeLook";
import { ToastButton } from "./ToastButton";
import { useOnPageChange } from "./useOnPageChange";

interface Props {
  type?: VoiceRecorderErrorTypeEnum;
  code?: number;
  message?: string;
  retryable?: boolean;
  /** Waits behind this error. */
  finalNotification: ImportantNotificationPart | null;
}

/** Why a dictation brought no text, with another try where the recording is still there. */
export function VoiceErrorToast({ type, code, message, retryable, finalNotification }: Props) {
  const { replaceImportantNotification } = importantNotificationActions;
  const hasRecording = useVoiceRecorderState(({ audioId }) => Boolean(audioId));
  const canRetry = hasRecording && (retryable || RETRYABLE_VOICE_ERROR_TYPES.has(type));

  const isNotificationClosable = finalNotification?.behavior?.closable === true;
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what waits when the error comes
  useEffect(() => {
    if (isNotificationClosable) runBeside(replaceImportantNotification(null));
  }, []);

  const colors = useKeyboardColors();
  const icon = (
    <KeyboardIcon
      {...iconProps(
        "info",
        type === VoiceRecorderErrorTypeEnum.AUTH_ERROR ? colors.info : colors.error,
      )}
    />
  );
  const words = withCode(code, message);
  return canRetry ? (
    <RetryToast icon={icon} message={words} />
  ) : (
    <KeyboardToast icon={icon} message={words} onPress={forgetError} />
  );
}

/** Makes way for whatever the user does next. */
function RetryToast({ icon, message }: { icon: ReactElement; message: string }) {
  const { t } = useTranslation();
  useOnPageChange(forgetError);
  useEffect(() => {
    const subscription = keyboardTouchEvent.addListener("buttonPress", forgetError);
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
          onPress={() => runBeside(retryProcessing())}
        />
      }
      persistent
      closable
      onClose={forgetError}
    />
  );
}

function forgetError(): void {
  runBeside(voiceRecorderStateActions.resetVoiceRecorderState());
}

const styles = StyleSheet.create({ retry: { maxWidth: "35%" } });
