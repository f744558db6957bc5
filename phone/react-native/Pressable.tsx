/** @jsxImportSource react */
import type { ReactNode } from "react";
import { View, Pressable as WebPressable } from "react-native-web";
import { callSystemModule } from "./system";
import { useAccessibilityActions } from "./useAccessibilityActions";

interface Insets {
  top?: number;
  right?: number;
  bottom?: number;
  left?: number;
}

interface Props {
  /**
   * A URL from React Navigation. It is ignored, because the browser would open it and leave the
   * app.
   */
  href?: unknown;
  hitSlop?: number | Insets | null;
  android_disableSound?: boolean;
  onPress?(event: { nativeEvent: object }): void;
  children?: ReactNode | ((state: unknown) => ReactNode);
}

/** React Native's `Pressable` with `hitSlop`, which react-native-web does not support. */
export function Pressable({ href: _, hitSlop, children, ...otherProps }: Props): ReactNode {
  const props = useAccessibilityActions(withClickSound(otherProps));
  if (!hitSlop) return <WebPressable {...props}>{children}</WebPressable>;
  const getInset = (side: keyof Insets) =>
    -(typeof hitSlop === "number" ? hitSlop : (hitSlop[side] ?? 0));
  const hitAreaStyle = {
    position: "absolute",
    top: getInset("top"),
    right: getInset("right"),
    bottom: getInset("bottom"),
    left: getInset("left"),
  };
  return (
    <WebPressable {...props}>
      {(state: unknown) => (
        <>
          <View style={hitAreaStyle} />
          {typeof children === "function" ? children(state) : children}
        </>
      )}
    </WebPressable>
  );
}

/**
 * Simulates Android's click sound when the user taps the element, unless the app has disabled the
 * sound.
 */
function withClickSound({ android_disableSound, ...props }: Props) {
  const { onPress } = props;
  if (android_disableSound || !onPress) return props;
  return {
    ...props,
    onPress(event: { nativeEvent: object }) {
      if ("changedTouches" in event.nativeEvent) void callSystemModule("playClickSound");
      onPress(event);
    },
  };
}
