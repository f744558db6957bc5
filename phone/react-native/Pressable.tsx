/** @jsxImportSource react */
import type { ReactNode } from "react";
import { View, Pressable as WebPressable } from "react-native-web";

interface Sides {
  top?: number;
  right?: number;
  bottom?: number;
  left?: number;
}

interface Actions {
  accessibilityActions?: { name: string }[];
  onAccessibilityAction?(event: { nativeEvent: { actionName: string } }): void;
}

interface Props extends Actions {
  /** An address for browsers: a phone has none, and leaves no app by one. */
  href?: unknown;
  hitSlop?: number | Sides | null;
  children?: ReactNode | ((state: unknown) => ReactNode);
}

/** Can be pressed a little beside its edges too, which react-native-web does not know. */
export function Pressable({ href: _, hitSlop, children, ...others }: Props): ReactNode {
  const props = others.accessibilityActions ? withActions(others) : others;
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

/** A slider's keys. */
const ARROWS: Record<string, string> = { ArrowUp: "increment", ArrowDown: "decrement" };

/** What a screen reader offers beside the press. On a computer the menu key asks for the first of it. */
function withActions({ accessibilityActions = [], onAccessibilityAction, ...props }: Actions) {
  const names = accessibilityActions.map(({ name }) => name);
  const perform = (actionName: string) => onAccessibilityAction?.({ nativeEvent: { actionName } });
  return {
    ...props,
    onContextMenu({ nativeEvent }: { nativeEvent: PointerEvent }) {
      const name = names.find((name) => !Object.values(ARROWS).includes(name));
      const isKey = nativeEvent.pointerType === "";
      if (name && isKey) perform(name);
    },
    onKeyDown(event: { key: string; preventDefault(): void }) {
      const name = ARROWS[event.key];
      if (!name || !names.includes(name)) return;
      // The list would scroll.
      event.preventDefault();
      perform(name);
    },
  };
}
