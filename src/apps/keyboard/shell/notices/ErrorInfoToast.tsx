import { runBeside } from "../../../../foundation/tasks/runBeside";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import {
  type ErrorInfo,
  REWRITE_HOLD_HINT_MESSAGE,
  resetErrorInfo,
} from "../../../../keyboard-engine/recording/errorInfoState";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardToast } from "./KeyboardToast";
import { iconProps, withCode } from "./noticeLook";
import { RewriteHoldHint } from "./RewriteHoldHint";
import { ToastButton } from "./ToastButton";

type Props = Pick<ErrorInfo, "type" | "code" | "message" | "button">;

/** What just went wrong on the keyboard itself. A tap anywhere takes it away. */
export function ErrorInfoToast({ type, code, message, button }: Props) {
  const colors = useKeyboardColors();
  const act = async () => {
    const { type, value } = button?.action ?? {};
    if (type === "url" && value) await keyboardInputService.openURL(value).catch(() => {});
    resetErrorInfo();
  };
  const isHoldHint = message === REWRITE_HOLD_HINT_MESSAGE;
  return (
    <KeyboardToast
      // The next tap is the one that the hint asks for.
      persistent={isHoldHint}
      icon={<KeyboardIcon {...iconProps("info", type === "info" ? colors.info : colors.error)} />}
      message={isHoldHint ? <RewriteHoldHint /> : withCode(code, message)}
      extra={
        button && (
          <ToastButton text={button.text} type={button.type} onPress={() => runBeside(act())} />
        )
      }
      onPress={() => resetErrorInfo()}
    />
  );
}
