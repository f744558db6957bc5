import { hideNotice, useNoticeState } from "../../../../keyboard-engine/notices/notice";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { defineNotice } from "./KeyboardNotice";
import { KeyboardToast } from "./KeyboardToast";
import { createIconProps } from "./noticeAppearance";
import { RewriteHoldHint } from "./RewriteHoldHint";

/**
 * Notice that appears after a long press on the rewrite button. It tells the user to tap the button
 * instead.
 */
export const rewriteHoldNotice = defineNotice({
  useContent: () =>
    useNoticeState(({ notice }) => (notice?.kind === "rewriteHold" ? notice : null)),
  Component: RewriteHoldToast,
  dismiss: hideNotice,
});

function RewriteHoldToast() {
  const { info } = useKeyboardColors();
  return (
    <KeyboardToast
      icon={<KeyboardIcon {...createIconProps("info", info)} />}
      message={<RewriteHoldHint />}
      onTouchAnywhere={hideNotice}
    />
  );
}
