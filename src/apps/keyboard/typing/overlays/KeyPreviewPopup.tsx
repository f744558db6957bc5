import { StyleSheet } from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import type { KeyLayout } from "../../shell/KeyLayout";
import { useInputMethodInfoState } from "../inputMethodInfo";
import { getLabelFontSize } from "../keys/getLabelFontSize";
import { getInputMethodKeyLabel, type InputKey } from "../keys/InputKey";
import { KeyBubble } from "./KeyBubble";

const PREVIEW_OVERHANG = 8;
/** Minimum distance between the popup and the keyboard's edges. */
const EDGE_MARGIN = 4;
const FONT_SIZE = 33;

interface Props {
  keyLayout: KeyLayout;
  inputKey: InputKey;
}

/** Enlarged label above the pressed key, because the finger covers the key itself. */
export function KeyPreviewPopup({ keyLayout, inputKey }: Props) {
  const label = useInputMethodInfoState(({ shiftState }) =>
    getInputMethodKeyLabel(inputKey, shiftState),
  );
  const gridWidth = useInputMethodInfoState((state) => state.gridSize.width);
  const { text: color } = useKeyboardColors();
  const { x, width: keyWidth } = keyLayout;
  // The popup is wider than the key on both sides. If the key is next to the keyboard's edge, the
  // popup ends at the key's edge on that side.
  const left = x - PREVIEW_OVERHANG < EDGE_MARGIN ? x : x - PREVIEW_OVERHANG;
  const keyRight = x + keyWidth;
  const right =
    keyRight + PREVIEW_OVERHANG > gridWidth - EDGE_MARGIN ? keyRight : keyRight + PREVIEW_OVERHANG;
  const width = right - left;
  const fontSize = getLabelFontSize(label, FONT_SIZE, width - PREVIEW_OVERHANG);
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
