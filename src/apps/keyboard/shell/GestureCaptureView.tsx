import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useGestureInfoStore } from "./gestureInfo";

interface Props {
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Tracks the first finger on the keyboard, and blocks accidental taps. */
export function GestureCaptureView({ style, children }: Props) {
  const { containerRef, isAccidentalTap, startPan, updatePan, endPan, cancelPan, ...gestureInfo } =
    useGestureInfoStore().getState();
  return (
    <View
      ref={containerRef}
      style={[styles.container, style]}
      onStartShouldSetResponderCapture={({ nativeEvent }) => isAccidentalTap(nativeEvent)}
      onTouchStart={({ nativeEvent }) => startPan(nativeEvent)}
      onTouchMove={({ nativeEvent }) => updatePan(nativeEvent)}
      onTouchEnd={({ nativeEvent }) => endPan(nativeEvent)}
      onTouchCancel={({ nativeEvent }) => cancelPan(nativeEvent)}
      onLayout={({ nativeEvent: { layout } }) => {
        gestureInfo.updateWidth(layout.width);
        gestureInfo.updateHeight(layout.height);
      }}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // biome-ignore lint/plugin: not a visible colour; on iOS, a fully transparent keyboard lets touches through
  container: { flex: 1, backgroundColor: "rgba(0, 0, 0, 0.002)" },
});
