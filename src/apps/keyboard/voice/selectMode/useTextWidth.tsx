import { type ReactNode, useState } from "react";
import { type LayoutChangeEvent, StyleSheet, View } from "react-native";
import { Text } from "../../../../ui/controls/Text";

/** The text's width, 0 until it is known, and what has to be drawn somewhere to measure it. */
export function useTextWidth(text: string, fontSize: number): [width: number, ruler: ReactNode] {
  const [width, setWidth] = useState(0);
  const measure = ({ nativeEvent }: LayoutChangeEvent) =>
    setWidth(Math.ceil(nativeEvent.layout.width));
  const ruler = (
    <View pointerEvents="none" aria-hidden style={styles.ruler}>
      <Text numberOfLines={1} style={{ fontSize }} onLayout={measure}>
        {text}
      </Text>
    </View>
  );
  return [width, ruler];
}

const styles = StyleSheet.create({
  // Wider than any text, so that none is cut.
  ruler: { position: "absolute", width: 2000, alignItems: "flex-start", opacity: 0 },
});
