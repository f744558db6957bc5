import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import {
  hideNotice,
  type Notice,
  useNoticeState,
} from "../../../../keyboard-engine/notices/notice";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { defineNotice } from "./KeyboardNotice";
import { KeyboardToast } from "./KeyboardToast";
import { createIconProps } from "./noticeAppearance";
import { ToastButton } from "./ToastButton";

type MessageContent = Extract<Notice, { message: string }>;

/** Notice with a message from the keyboard itself, for example about an error. */
export const messageNotice = defineNotice<MessageContent>({
  useContent: () => useNoticeState(({ notice }) => (notice && "message" in notice ? notice : null)),
  Component: MessageToast,
  dismiss: hideNotice,
});

function MessageToast({ content: { kind, message, button } }: { content: MessageContent }) {
  const colors = useKeyboardColors();
  const handleButtonPress = () => {
    if (button) fireAndForget(keyboardInputService.openURL(button.url));
    hideNotice();
  };
  return (
    <KeyboardToast
      icon={<KeyboardIcon {...createIconProps("info", colors[kind])} />}
      message={message}
      extra={button && <ToastButton text={button.text} onPress={handleButtonPress} />}
      onTouchAnywhere={hideNotice}
    />
  );
}
