import { StyleSheet, View } from "react-native";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { getKeyLabel } from "../../shell/getKeyLabel";
import type { KeyLayout } from "../../shell/KeyLayout";
import { useInputMethodInfoState } from "../inputMethodInfo";
import { getLabelFontSize } from "../keys/getLabelFontSize";
import { KEY_BORDER_RADIUS } from "../keys/KeyCell";
import { KeyBubble } from "./KeyBubble";
import { getMenuLayout, MENU_PADDING } from "./menuLayout";

interface Props {
  keyLayout: KeyLayout;
  items: KeyDefinition[];
  /** Index of the selected item. */
  choice: number;
}

const FONT_SIZE = 25;
/** Minimum space between the labels of neighbouring items. */
const LABEL_GAP = 4;

/** Menu with the additional characters of a long-pressed key. */
export function LongPressMenu({ keyLayout, items, choice }: Props) {
  const gridWidth = useInputMethodInfoState((state) => state.gridSize.width);
  const { text: color, selectedBubbleItem } = useKeyboardColors();
  const { left, width, slotWidth, expandsRight } = getMenuLayout(
    keyLayout,
    items.length,
    gridWidth,
  );
  return (
    <KeyBubble keyLayout={keyLayout} left={left} width={width}>
      <View style={[styles.row, { flexDirection: expandsRight ? "row" : "row-reverse" }]}>
        {items.map((item, index) => (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: a menu may contain a character twice, and its items never change
            key={index}
            style={[
              styles.slot,
              { width: slotWidth },
              index === choice && { backgroundColor: selectedBubbleItem },
            ]}
          >
            <Text
              numberOfLines={1}
              style={{
                color,
                fontSize: getLabelFontSize(getKeyLabel(item), FONT_SIZE, slotWidth - LABEL_GAP),
              }}
            >
              {getKeyLabel(item)}
            </Text>
          </View>
        ))}
      </View>
    </KeyBubble>
  );
}

const styles = StyleSheet.create({
  row: { padding: MENU_PADDING },
  slot: { alignItems: "center", justifyContent: "center", borderRadius: KEY_BORDER_RADIUS },
});
