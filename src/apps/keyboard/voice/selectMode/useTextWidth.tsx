import { type ReactNode, useState } from "react";
import { type LayoutChangeEvent, StyleSheet, View } from "react-native";
import { Text } from "../../../../ui/controls/Text";

/**
 * Returns the width of `text`, or 0 until it has been measured. Also returns the invisible view
 * that measures it, which the caller must render.
 */
export function useTextWidth(
  text: string,
  fontSize: number,
): [width: number, measuringView: ReactNode] {
  const [width, setWidth] = useState(0);
  const handleLayout = ({ nativeEvent }: LayoutChangeEvent) =>
    setWidth(Math.ceil(nativeEvent.layout.width));
  const measuringView = (
    <View pointerEvents="none" aria-hidden style={styles.measuringView}>
      <Text numberOfLines={1} style={{ fontSize }} onLayout={handleLayout}>
        {text}
      </Text>
    </View>
  );
  return [width, measuringView];
}

const styles = StyleSheet.create({
  // Wider than any label, so that none is truncated.
  measuringView: { position: "absolute", width: 2000, alignItems: "flex-start", opacity: 0 },
});
