import { StyleSheet } from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import type { KeyLayout } from "../../shell/KeyLayout";
import { useInputMethodInfoState } from "../inputMethodInfo";
import { fitLabel } from "../keys/fitLabel";
import { getInputMethodKeyLabel, type InputKey } from "../keys/InputKey";
import { KeyBubble } from "./KeyBubble";

const OVERHANG = 8;
/** From the keyboard's edges. */
const SIDE = 4;
const FONT_SIZE = 33;

interface Props {
  keyLayout: KeyLayout;
  inputKey: InputKey;
}

/** Shows what the finger covers. */
export function KeyPreviewPopup({ keyLayout, inputKey }: Props) {
  const label = useInputMethodInfoState(({ shiftState }) =>
    getInputMethodKeyLabel(inputKey, shiftState),
  );
  const room = useInputMethodInfoState((state) => state.size.width);
  const { text: color } = useKeyboardColors();
  const { x, width: keyWidth } = keyLayout;
  // At the keyboard's edges it stands over its key on one side.
  const left = x - OVERHANG < SIDE ? x : x - OVERHANG;
  const end = x + keyWidth;
  const right = end + OVERHANG > room - SIDE ? end : end + OVERHANG;
  const width = right - left;
  const fontSize = fitLabel(label, FONT_SIZE, width - OVERHANG);
  return (
    <KeyBubble keyLayout={keyLayout} left={left} width={width}>
      <Text numberOfLines={1} style={[styles.label, { color, fontSize }]}>
        {label}
      </Text>
    </KeyBubble>
  );
}

const styles = StyleSheet.create({
  label: { flex: 1, alignSelf: "center", textAlign: "center", fontWeight: "300" },
});
