import { useEffect, useRef } from "react";
import { StyleSheet, type View } from "react-native";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { ActionButton } from "../../shell/ActionButton";
import { useGestureInfoStore, wasTap } from "../../shell/gestureInfo";
import { useSwipeInfoActions } from "../../shell/swipeInfo";
import { hideSymbolBubble, showSymbolBubble } from "../../shell/symbolBubble";
import { useActionButtonColors } from "../../shell/useActionButtonColors";
import { useSwipeTouchLock } from "../../shell/useSwipeTouchLock";
import { variantActions } from "../../shell/variantActions";
import { ActionButtonText } from "./ActionButtonText";
import { useInsertText } from "./useInsertText";

const LONG_PRESS = 400;
const AT_SIGN = "@";
const SYMBOLS: KeyDefinition[] = [
  ",",
  ".",
  "?",
  "!",
  { type: "character", value: " ", label: "␣" },
];

const textOf = (symbol: KeyDefinition) =>
  typeof symbol === "string" ? symbol : (symbol.value ?? "");

/** Types an at sign, and when held the symbol that the finger is lifted over. */
export function FooterSymbolKey() {
  const view = useRef<View>(null);
  const gestures = useGestureInfoStore();
  const insertText = useInsertText();
  const { markKeyPress } = useSwipeInfoActions();
  const { lockSwipeTouch, unlockSwipeTouch } = useSwipeTouchLock();
  const { iconColor } = useActionButtonColors();
  useEffect(() => hideSymbolBubble, []);

  const type = (text: string) => {
    insertText(text);
    markKeyPress();
  };
  const isTap = () => wasTap(gestures.getState(), LONG_PRESS);
  const openBubble = () => {
    const { touchId } = gestures.getState();
    const isHeld = () => touchId !== null && gestures.getState().touchId === touchId;
    view.current?.measure((_x, _y, width, height, x, y) => {
      if (!isHeld()) {
        if (isTap()) type(AT_SIGN);
        return;
      }
      showSymbolBubble({
        items: SYMBOLS,
        keyLayout: { x, y, width, height },
        onSelect(item) {
          hideSymbolBubble();
          if (isTap()) type(AT_SIGN);
          else type(textOf(item));
        },
        onDismiss: hideSymbolBubble,
      });
      // The finger may have gone before the bubble could follow it.
      requestAnimationFrame(() => isHeld() || hideSymbolBubble());
    });
  };
  return (
    <ActionButton
      {...variantActions(SYMBOLS, (symbol) => type(textOf(symbol)))}
      viewRef={view}
      testID="symbols"
      delayLongPress={LONG_PRESS}
      onPressIn={lockSwipeTouch}
      onPressOut={unlockSwipeTouch}
      onPress={() => type(AT_SIGN)}
      onLongPress={openBubble}
    >
      <ActionButtonText style={[styles.text, { color: iconColor }]}>{AT_SIGN}</ActionButtonText>
    </ActionButton>
  );
}

const styles = StyleSheet.create({ text: { fontSize: 22, lineHeight: 26 } });
