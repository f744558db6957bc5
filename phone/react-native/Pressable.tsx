/** @jsxImportSource react */
import type { ReactNode } from "react";
import { View, Pressable as WebPressable } from "react-native-web";
import { callSystem } from "./system";
import { useAccessibilityActions } from "./useAccessibilityActions";

interface Sides {
  top?: number;
  right?: number;
  bottom?: number;
  left?: number;
}

interface Props {
  /** An address for browsers: a phone has none, and leaves no app by one. */
  href?: unknown;
  hitSlop?: number | Sides | null;
  android_disableSound?: boolean;
  onPress?(event: { nativeEvent: object }): void;
  children?: ReactNode | ((state: unknown) => ReactNode);
}

/** Can be pressed a little beside its edges too, which react-native-web does not know. */
export function Pressable({ href: _, hitSlop, children, ...others }: Props): ReactNode {
  const props = useAccessibilityActions(withClickSound(others));
  if (!hitSlop) return <WebPressable {...props}>{children}</WebPressable>;
  const slop = (side: keyof Sides) =>
    -(typeof hitSlop === "number" ? hitSlop : (hitSlop[side] ?? 0));
  const style = {
    position: "absolute",
    top: slop("top"),
    right: slop("right"),
    bottom: slop("bottom"),
    left: slop("left"),
  };
  return (
    <WebPressable {...props}>
      {(state: unknown) => (
        <>
          <View style={style} />
          {typeof children === "function" ? children(state) : children}
        </>
      )}
    </WebPressable>
  );
}

/** Android clicks as a finger presses, unless the app has turned that off. */
function withClickSound({ android_disableSound, ...props }: Props) {
  const { onPress } = props;
  if (android_disableSound || !onPress) return props;
  return {
    ...props,
    onPress(event: { nativeEvent: object }) {
      if ("changedTouches" in event.nativeEvent) void callSystem("playClickSound");
      onPress(event);
    },
  };
}
