import { useEffect, useRef, useState } from "react";
import { StyleSheet, Text, View } from "react-native";
import { onNativeEvent } from "../../foundation/native/events";
import { KeyboardServiceModule } from "../../foundation/native/KeyboardServiceModule";

interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface Props {
  letter: string;
  dark: boolean;
}

/** Pressed by the raw touches of the phone: they come before any view hears of the finger. */
export function LetterKey({ letter, dark }: Props) {
  const view = useRef<View>(null);
  const rect = useRef<Rect | null>(null);
  const [pressed, setPressed] = useState(false);

  useEffect(() => {
    const start = onNativeEvent("onNativeTouchStart", ({ touches }) => {
      if (!touches.some((touch) => contains(rect.current, touch))) return;
      KeyboardServiceModule?.insertText(letter);
      setPressed(true);
    });
    const ends = (["onNativeTouchEnd", "onNativeTouchCancel"] as const).map((event) =>
      onNativeEvent(event, () => setPressed(false)),
    );
    return () => {
      for (const subscription of [start, ...ends]) subscription.remove();
    };
  }, [letter]);

  const measure = () =>
    view.current?.measureInWindow((x, y, width, height) => {
      rect.current = { x, y, width, height };
    });

  return (
    <View
      ref={view}
      accessibilityLabel={letter}
      onLayout={measure}
      style={[
        styles.key,
        dark && styles.darkKey,
        pressed && (dark ? styles.darkPressed : styles.pressed),
      ]}
    >
      <Text style={[styles.letter, dark && styles.darkLetter]}>{letter}</Text>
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
    borderRadius: 12,
    backgroundColor: "#ffffff",
    boxShadow: "0 1px 1px rgba(29, 34, 48, 0.25)",
  },
  pressed: { backgroundColor: "#d9dce4" },
  letter: { color: "#1d2230", fontSize: 24 },
  darkKey: { backgroundColor: "#6a6a6e" },
  darkPressed: { backgroundColor: "#8a8a90" },
  darkLetter: { color: "#ffffff" },
});
