import { useEffect } from "react";
import { reportFailure } from "../../../../foundation/errorReporting";
import type { ImportantNotificationPart } from "../../../../foundation/native/stored/ImportantNotification";
import { VoiceRecorderStatusEnum } from "../../../../foundation/native/stored/voiceEnums";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { importantNotificationActions } from "../../../../services/voice/importantNotificationStore";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { keyboardTouchEvent } from "../keyboardTouchEvent";
import { KeyboardToast } from "./KeyboardToast";
import { getIconProps } from "./noticeLook";
import { ToastButton } from "./ToastButton";
import { useAutoClose } from "./useAutoClose";
import { useOnPageChange } from "./useOnPageChange";

const { IDLE, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

interface Props
  extends Pick<ImportantNotificationPart, "type" | "display" | "behavior" | "actions"> {
  onClose?(): void;
}

/** A message from the server. Closing it takes it away for good, in both apps. */
export function ImportantNotificationToast({ type, display, behavior, actions, onClose }: Props) {
  const { replaceImportantNotification } = importantNotificationActions;
  const { closable = true, closeOnAction } = behavior ?? {};
  const close = () => {
    onClose?.();
    runBeside(replaceImportantNotification(null));
  };
  const colors = useKeyboardColors();
  const latestClose = useLatestRef(close);
  useOnPageChange(close);
  useAutoClose(behavior, close);

  useEffect(() => {
    if (closeOnAction !== true) return;
    const subscription = keyboardTouchEvent.addListener("buttonPress", () => {
      // A press that ends a dictation is no sign that the message was read.
      const { status } = useVoiceRecorderState.getState();
      if (status === IDLE || status === SUCCESS || status === ERROR) latestClose.current();
    });
    return () => subscription.remove();
  }, [closeOnAction, latestClose]);

  const primary = actions?.primary;
  const act = async () => {
    const { type, value } = primary?.action ?? {};
    if (type === "url" && value) {
      await keyboardInputService
        .openURL(value)
        .catch((error) => reportFailure("Failed to open URL:", error));
    }
    if (type === "dismiss" || closeOnAction !== false) close();
  };

  return (
    <KeyboardToast
      icon={<KeyboardIcon {...getIconProps(colors, type, display)} />}
      message={display?.title ?? ""}
      extra={
        primary && (
          <ToastButton
            text={primary.text}
            type={primary.type}
            icon={display?.icon}
            onPress={() => runBeside(act())}
          />
        )
      }
      closable={closable}
      onClose={close}
      persistent
    />
  );
}
