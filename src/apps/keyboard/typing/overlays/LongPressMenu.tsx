import { StyleSheet, View } from "react-native";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import type { KeyLayout } from "../../shell/KeyLayout";
import { labelOf } from "../../shell/labelOf";
import { useInputMethodInfoState } from "../inputMethodInfo";
import { fitLabel } from "../keys/fitLabel";
import { KEY_BORDER_RADIUS } from "../keys/KeyCell";
import { KeyBubble } from "./KeyBubble";
import { layOutMenu, MENU_INSET } from "./menuLayout";

interface Props {
  keyLayout: KeyLayout;
  items: KeyDefinition[];
  /** The item under the finger. */
  choice: number;
}

const FONT_SIZE = 25;
/** Between wide signs that fill their slots. */
const GAP = 4;

/** What else a held key types. */
export function LongPressMenu({ keyLayout, items, choice }: Props) {
  const room = useInputMethodInfoState((state) => state.size.width);
  const { text: color, bubbleChoice } = useKeyboardColors();
  const { left, width, slotWidth, expandsRight } = layOutMenu(keyLayout, items.length, room);
  return (
    <KeyBubble keyLayout={keyLayout} left={left} width={width}>
      <View style={[styles.row, { flexDirection: expandsRight ? "row" : "row-reverse" }]}>
        {items.map((item, index) => (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: a menu may hold a character twice, and none changes
            key={index}
            style={[
              styles.slot,
              { width: slotWidth },
              index === choice && { backgroundColor: bubbleChoice },
            ]}
          >
            <Text
              numberOfLines={1}
              style={{ color, fontSize: fitLabel(labelOf(item), FONT_SIZE, slotWidth - GAP) }}
            >
              {labelOf(item)}
            </Text>
          </View>
        ))}
      </View>
    </KeyBubble>
  );
}

const styles = StyleSheet.create({
  row: { padding: MENU_INSET },
  slot: { alignItems: "center", justifyContent: "center", borderRadius: KEY_BORDER_RADIUS },
});
