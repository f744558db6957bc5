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
import { iconProps } from "./noticeLook";
import { ToastButton } from "./ToastButton";

type Message = Extract<Notice, { message: string }>;

/** What just went wrong on the keyboard itself. */
export const message = defineNotice<Message>({
  useDue: () => useNoticeState(({ notice }) => (notice && "message" in notice ? notice : null)),
  View: MessageToast,
  drop: hideNotice,
});

function MessageToast({ told: { kind, message, button } }: { told: Message }) {
  const colors = useKeyboardColors();
  const act = () => {
    if (button) fireAndForget(keyboardInputService.openURL(button.url));
    hideNotice();
  };
  return (
    <KeyboardToast
      icon={<KeyboardIcon {...iconProps("info", colors[kind])} />}
      message={message}
      extra={button && <ToastButton text={button.text} onPress={act} />}
      onTouch={hideNotice}
    />
  );
}
