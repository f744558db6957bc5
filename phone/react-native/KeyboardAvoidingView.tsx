/** @jsxImportSource react */
import { type ReactNode, useEffect, useState } from "react";
import { View } from "react-native-web";
import { Keyboard } from "./system";

interface Layout {
  y: number;
  height: number;
}

interface Props {
  behavior?: "height" | "padding" | "position";
  enabled?: boolean;
  keyboardVerticalOffset?: number;
  contentContainerStyle?: unknown;
  style?: unknown;
  onLayout?: (event: { nativeEvent: { layout: Layout } }) => void;
  children?: ReactNode;
}

/** Keeps its content visible above the keyboard, like React Native's `KeyboardAvoidingView`. */
export function KeyboardAvoidingView(props: Props): ReactNode {
  const { behavior, enabled = true, keyboardVerticalOffset = 0, ...viewProps } = props;
  const { children, contentContainerStyle, onLayout, style, ...otherProps } = viewProps;
  const keyboardTop = useKeyboardTop();
  const [layout, setLayout] = useState<Layout | null>(null);
  const coveredHeight =
    enabled && layout && keyboardTop !== null
      ? Math.max(0, layout.y + layout.height + keyboardVerticalOffset - keyboardTop)
      : 0;

  const handleLayout: Props["onLayout"] = (event) => {
    // With the behavior "height", ignore layout changes while the height is reduced, because this
    // component causes them itself.
    if (!coveredHeight || behavior !== "height") setLayout(event.nativeEvent.layout);
    onLayout?.(event);
  };
  if (behavior === "position") {
    return (
      <View {...otherProps} style={style} onLayout={handleLayout}>
        <View style={[contentContainerStyle, { bottom: coveredHeight }]}>{children}</View>
      </View>
    );
  }
  const avoidingStyle =
    behavior === "padding"
      ? { paddingBottom: coveredHeight }
      : behavior === "height" && coveredHeight > 0
        ? { height: (layout?.height ?? 0) - coveredHeight, flexGrow: 0, flexBasis: "auto" }
        : null;
  return (
    <View {...otherProps} style={[style, avoidingStyle]} onLayout={handleLayout}>
      {children}
    </View>
  );
}

function useKeyboardTop(): number | null {
  const [top, setTop] = useState(() => Keyboard.metrics()?.screenY ?? null);
  useEffect(() => {
    const update = () => setTop(Keyboard.metrics()?.screenY ?? null);
    const events = ["keyboardDidShow", "keyboardDidHide"];
    const subscriptions = events.map((event) => Keyboard.addListener(event, update));
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);
  return top;
}
