import { hideNotice, useNoticeState } from "../../../../keyboard-engine/notices/notice";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { defineNotice } from "./KeyboardNotice";
import { KeyboardToast } from "./KeyboardToast";
import { iconProps } from "./noticeLook";
import { RewriteHoldHint } from "./RewriteHoldHint";

/** Says how the rewrite button is meant to be used. */
export const rewriteHoldHint = defineNotice({
  useDue: () => useNoticeState(({ notice }) => (notice?.kind === "rewriteHold" ? notice : null)),
  View: RewriteHoldToast,
  drop: hideNotice,
});

function RewriteHoldToast() {
  const { info } = useKeyboardColors();
  return (
    <KeyboardToast
      icon={<KeyboardIcon {...iconProps("info", info)} />}
      message={<RewriteHoldHint />}
      onTouch={hideNotice}
    />
  );
}
