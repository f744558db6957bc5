import { useCallback, useEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import type { NativeTouch } from "../../../foundation/native/KeyboardServiceModule";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { triggerInputMethodHaptic } from "../../../keyboard-engine/haptics";
import { KeyboardInputEventEmitter } from "../../../keyboard-engine/host/keyboardInputService";
import { Text } from "../../../ui/controls/Text";
import { useKeyboardColors } from "../keyboardColors";
import { useGestureInfoStore } from "../shell/gestureInfo";
import { useIsPageInView } from "../shell/pages/pageInView";
import { useSwipeInfoActions } from "../shell/swipeInfo";

interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Pressed by the raw touches of the phone: they need no view to be found under the finger. */
export function LetterKey({ letter }: { letter: string }) {
  const colors = useKeyboardColors();
  const view = useRef<View>(null);
  const rect = useRef<Rect | null>(null);
  const [isPressed, setPressed] = useState(false);
  const isInView = useIsPageInView();
  const gestures = useGestureInfoStore();
  const { getLastSwipeAt, markKeyPress } = useSwipeInfoActions();

  const measure = useCallback(() => {
    view.current?.measureInWindow((x, y, width, height) => {
      rect.current = { x, y, width, height };
    });
  }, []);

  useEffect(() => {
    if (!isInView) return;
    // Beside the screen the key was measured in another place.
    measure();
    let finger: number | null = null;
    let pressedAt = 0;
    const release = (touches: NativeTouch[], isCancelled: boolean) => {
      if (!touches.some(({ id }) => id === finger)) return;
      finger = null;
      // The call before the picture: the letter must not wait for it.
      if (!isCancelled && getLastSwipeAt() < pressedAt) {
        inputMethodEngineService.processChar(letter);
      }
      setPressed(false);
    };
    const subscriptions = [
      KeyboardInputEventEmitter.addListener("onNativeTouchStart", ({ touches }) => {
        const touch = touches.find((each) => contains(rect.current, each));
        if (!touch || finger !== null || gestures.getState().isDisabled) return;
        finger = touch.id;
        pressedAt = Date.now();
        markKeyPress();
        triggerInputMethodHaptic();
        setPressed(true);
      }),
      KeyboardInputEventEmitter.addListener("onNativeTouchEnd", ({ touches }) =>
        release(touches, false),
      ),
      KeyboardInputEventEmitter.addListener("onNativeTouchCancel", ({ touches }) =>
        release(touches, true),
      ),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      setPressed(false);
    };
  }, [letter, isInView, gestures, getLastSwipeAt, markKeyPress, measure]);

  return (
    <View
      ref={view}
      accessibilityLabel={letter}
      onLayout={measure}
      style={[styles.key, { backgroundColor: colors.key }, isPressed && styles.pressed]}
    >
      <Text style={[styles.letter, { color: colors.text }]}>{letter}</Text>
    </View>
  );
}

function contains(rect: Rect | null, { x, y }: { x: number; y: number }): boolean {
  if (!rect) return false;
  return x >= rect.x && x < rect.x + rect.width && y >= rect.y && y < rect.y + rect.height;
}

const styles = StyleSheet.create({
  key: {
    width: 64,
    height: 56,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 8.5,
  },
  pressed: { opacity: 0.6 },
  letter: { fontSize: 23 },
});
