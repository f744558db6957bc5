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

/** Keeps its content above the soft keyboard. */
export function KeyboardAvoidingView(props: Props): ReactNode {
  const { behavior, enabled = true, keyboardVerticalOffset = 0, ...view } = props;
  const { children, contentContainerStyle, onLayout, style, ...others } = view;
  const keyboardTop = useKeyboardTop();
  const [layout, setLayout] = useState<Layout | null>(null);
  const covered =
    enabled && layout && keyboardTop !== null
      ? Math.max(0, layout.y + layout.height + keyboardVerticalOffset - keyboardTop)
      : 0;

  const measure: Props["onLayout"] = (event) => {
    // Its own shrinking is no news.
    if (!covered || behavior !== "height") setLayout(event.nativeEvent.layout);
    onLayout?.(event);
  };
  if (behavior === "position") {
    return (
      <View {...others} style={style} onLayout={measure}>
        <View style={[contentContainerStyle, { bottom: covered }]}>{children}</View>
      </View>
    );
  }
  const room =
    behavior === "padding"
      ? { paddingBottom: covered }
      : behavior === "height" && covered > 0
        ? { height: (layout?.height ?? 0) - covered, flexGrow: 0, flexBasis: "auto" }
        : null;
  return (
    <View {...others} style={[style, room]} onLayout={measure}>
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
