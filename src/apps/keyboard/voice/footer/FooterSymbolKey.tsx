import { useEffect, useRef } from "react";
import { StyleSheet, type View } from "react-native";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { ActionButton } from "../../shell/ActionButton";
import { useGestureInfoStore, wasTap } from "../../shell/gestureInfo";
import { getVariantAccessibilityProps } from "../../shell/getVariantAccessibilityProps";
import { useSwipeInfoActions } from "../../shell/swipeInfo";
import { hideSymbolBubble, showSymbolBubble } from "../../shell/symbolBubble";
import { useActionButtonColors } from "../../shell/useActionButtonColors";
import { useSwipeTouchLock } from "../../shell/useSwipeTouchLock";
import { ActionButtonText } from "./ActionButtonText";
import { useInsertText } from "./useInsertText";

const LONG_PRESS_DELAY_MS = 400;
const AT_SIGN = "@";
const SYMBOLS: KeyDefinition[] = [
  ",",
  ".",
  "?",
  "!",
  { type: "character", value: " ", label: "␣" },
];

const getSymbolText = (symbol: KeyDefinition) =>
  typeof symbol === "string" ? symbol : (symbol.value ?? "");

/**
 * Key that types "@". A long press opens a row of symbols, and lifting the finger types the symbol
 * under it.
 */
export function FooterSymbolKey() {
  const buttonRef = useRef<View>(null);
  const gestureStore = useGestureInfoStore();
  const insertText = useInsertText();
  const { markKeyPress } = useSwipeInfoActions();
  const { lockSwipeTouch, unlockSwipeTouch } = useSwipeTouchLock();
  const { iconColor } = useActionButtonColors();
  useEffect(() => hideSymbolBubble, []);

  const typeText = (text: string) => {
    insertText(text);
    markKeyPress();
  };
  const isTap = () => wasTap(gestureStore.getState(), LONG_PRESS_DELAY_MS);
  const openSymbolBubble = () => {
    const { touchId } = gestureStore.getState();
    const isKeyHeld = () => touchId !== null && gestureStore.getState().touchId === touchId;
    buttonRef.current?.measure((_x, _y, width, height, x, y) => {
      if (!isKeyHeld()) {
        if (isTap()) typeText(AT_SIGN);
        return;
      }
      showSymbolBubble({
        items: SYMBOLS,
        keyLayout: { x, y, width, height },
        onSelect(item) {
          hideSymbolBubble();
          if (isTap()) typeText(AT_SIGN);
          else typeText(getSymbolText(item));
        },
        onDismiss: hideSymbolBubble,
      });
      // Close the bubble if the finger lifted before the bubble could subscribe to its movements.
      requestAnimationFrame(() => isKeyHeld() || hideSymbolBubble());
    });
  };
  return (
    <ActionButton
      {...getVariantAccessibilityProps(SYMBOLS, (symbol) => typeText(getSymbolText(symbol)))}
      viewRef={buttonRef}
      testID="symbols"
      delayLongPress={LONG_PRESS_DELAY_MS}
      onPressIn={lockSwipeTouch}
      onPressOut={unlockSwipeTouch}
      onPress={() => typeText(AT_SIGN)}
      onLongPress={openSymbolBubble}
    >
      <ActionButtonText style={[styles.text, { color: iconColor }]}>{AT_SIGN}</ActionButtonText>
    </ActionButton>
  );
}

const styles = StyleSheet.create({ text: { fontSize: 22, lineHeight: 26 } });
